/*
 * Shows the current announcement as a dialog and carries out its buttons. The hook decides what
 * there is to show and remembers how it ended; here the choice is between film, picture and plain
 * text, and between the ways of closing. A button's press is first recorded, then acted upon, and
 * mostly ends the announcement, except that a restart which isn't possible yet leaves it open.
 */
import { X } from 'lucide-react'
import { useState } from 'react'
import { staticContentUrl } from '../../../shared/build-settings'
import { useAnalytics } from '../../analytics/use-analytics'
import { deferred } from '../../components/deferred'
import { prefersStillness } from '../../components/stillness'
import { Button } from '../../components/ui/button'
import { Dialog } from '../../components/ui/dialog'
import { showInfoToast } from '../../components/ui/toasts'
import { navigateTo } from '../../navigation/navigation'
import { type AnnouncementAction, parseAnnouncementHref, youtubeVideoId } from './announcement'
import { useAnnouncement } from './use-announcement'

/**
 * The player's script is loaded separately, so an announcement without a film does without it.
 */
const VideoPlayer = deferred(async () => (await import('../../components/video-player')).VideoPlayer)

interface AnnouncementDialogProps {
  /** Whether somebody is still being shown round. Only an announcement that allows it may come between. */
  isFirstRun: boolean
}

export function AnnouncementDialog({ isFirstRun }: AnnouncementDialogProps) {
  const { announcement, dismiss, dismissForever, retireWithoutClosing } = useAnnouncement()
  const { capture } = useAnalytics()
  // Keeps the address and not a flag, so that a later announcement with another picture gets its
  // own try.
  const [brokenPicture, setBrokenPicture] = useState<string | null>(null)
  // This return must stay below the hooks, which React needs to run in the same order at every
  // render.
  if (!announcement || (isFirstRun && !announcement.allowDuringFirstRun)) return null
  const { id, tag = "What's new", title, body, actions = [], persistent } = announcement
  const [picture, videoUrl] = [announcement.imageUrl, announcement.videoUrl].map(mediaUrl)
  const imageUrl = picture === brokenPicture ? undefined : picture
  // With a film the picture serves merely as its poster, and the label moves down to the text.
  const isOnPicture = imageUrl && !videoUrl

  /** Restarts into the new version. While there is none to install, the announcement stays to be used later. */
  async function restartToUpdate(): Promise<void> {
    const { app } = window.conveyor
    const { status } = await app.getUpdateState()
    if (status === 'downloaded') {
      // Stored before the install, because the restart ends this page and later steps might not
      // run.
      retireWithoutClosing()
      await app.installUpdate()
      return
    }
    // The id isn't stored on this path, so the same button can be pressed again once the update
    // has been fetched.
    showInfoToast("The update isn't ready yet. Please try again in a moment.")
    await app.checkForUpdates()
  }

  function run({ href, command }: AnnouncementAction, index: number): void {
    const link = href ? parseAnnouncementHref(href) : null
    if (!link && !command) return
    capture('button_clicked', {
      button_id: 'announcement_action',
      feature: 'announcements',
      surface: 'main_window',
      control_type: 'button',
      action_type: command ?? (link && 'url' in link ? 'external' : 'navigate'),
      announcement_id: id,
      action_index: index,
      ...(href && { action_href: href }),
    })
    // Returns before the closing below, since restartToUpdate decides for itself whether the
    // announcement is done with. A failure is swallowed and leaves the dialog as it is.
    if (command === 'restart-to-update') return void restartToUpdate().catch(() => {})
    if (link && 'url' in link) void window.conveyor.window.webOpenUrl(link.url)
    else if (link) navigateTo(link.page)
    // 'dismiss' closes a persistent announcement without storing its id. Following a link, or
    // 'dismiss-persistent', stores it as well.
    if (command === 'dismiss') dismiss()
    else dismissForever()
  }

  // Made once and placed in one of two spots: over the picture, or above the title when no picture
  // is shown.
  const label = (
    <span className="rounded-pill bg-accent-soft px-2.5 py-1 text-caption font-semibold text-accent-strong">
      {tag}
    </span>
  )
  // A persistent announcement gets neither "Not now" nor the cross. It is left through its own
  // buttons, of which the parser demands one besides the restart, or through "Got it" when it has
  // none.
  return (
    <Dialog
      title={title}
      hideTitle
      closeButton={false}
      closeOutside={false}
      busy={persistent}
      focusSelf
      onClose={dismiss}
      className="h-fit w-[480px] overflow-y-auto"
    >
      {videoUrl ? (
        <Film title={title} url={videoUrl} poster={imageUrl} />
      ) : (
        imageUrl && (
          <div className="relative aspect-video bg-paper">
            <img
              src={imageUrl}
              alt=""
              onError={() => setBrokenPicture(imageUrl)}
              className="size-full object-cover"
            />
            <span className="absolute bottom-3 left-4">{label}</span>
          </div>
        )
      )}
      <div className="p-6">
        {!isOnPicture && label}
        <p className="mt-3 text-title font-semibold text-ink-strong" aria-hidden>
          {title}
        </p>
        <p className="mt-2 whitespace-pre-line text-ink-soft">{body}</p>
        <footer className="mt-6 flex flex-wrap items-center justify-end gap-2">
          {actions.length > 0 && !persistent && (
            <Button look="ghost" className="mr-auto" onClick={dismiss}>
              Not now
            </Button>
          )}
          {actions.map((action, index) => (
            <Button
              key={action.label}
              look={action.variant === 'secondary' ? 'secondary' : 'primary'}
              onClick={() => run(action, index)}
            >
              {action.label}
            </Button>
          ))}
          {actions.length === 0 && <Button onClick={dismiss}>Got it</Button>}
        </footer>
      </div>
      {!persistent && (
        <button
          type="button"
          aria-label="Dismiss announcement"
          onClick={dismiss}
          className="absolute top-3 right-3 grid size-8 place-items-center rounded-pill bg-card/85 text-ink-soft hover:text-ink"
        >
          <X className="size-4" aria-hidden />
        </button>
      )}
    </Dialog>
  )
}

/** The address of a picture or film. A bare path stands for a file of the content host. */
const mediaUrl = (address: string | undefined): string | undefined =>
  address?.startsWith('/') ? staticContentUrl(address) : address

function Film({ title, url, poster }: { title: string; url: string; poster?: string }) {
  // Read once when the film appears, so a later change of the preference doesn't alter a film that
  // is already playing.
  const [isCalm] = useState(prefersStillness)
  // An address with a video id is handed on as 'youtube/' and the id, such as 'youtube/abcdef';
  // others, such as a file on the content host, go unchanged.
  const videoId = youtubeVideoId(url)
  return (
    <div className="aspect-video bg-paper">
      <VideoPlayer
        src={videoId ? `youtube/${videoId}` : url}
        title={title}
        poster={poster}
        autoPlay={!isCalm}
      />
    </div>
  )
}
