import {
  Controls,
  FullscreenButton,
  Gesture,
  isYouTubeProvider,
  MediaPlayer,
  type MediaPlayerInstance,
  MediaProvider,
  MuteButton,
  PlayButton,
  Time,
  TimeSlider,
  useMediaState,
} from '@vidstack/react'
import { Maximize, Minimize, Pause, Play, Volume2, VolumeX } from 'lucide-react'
import { useRef, useState } from 'react'
// These styles keep the video service's own surface out of sight, and clicks and the keyboard out of its frame.
import '@vidstack/react/player/styles/base.css'
import { settings } from '../../shared/build-settings'
import { Spinner } from './ui/spinner'

const controlButton =
  'grid size-9 place-items-center rounded-pill text-white transition-colors hover:bg-white/20 focus-visible:outline-white'

/** The address of what stands in for the video service, where something does. */
const frameOrigin = URL.canParse(settings.videoFrameUrl) && new URL(settings.videoFrameUrl).origin

interface VideoPlayerProps {
  /** The film's address, or "youtube/" with the id of a video there. */
  src: string
  title: string
  poster?: string
  autoPlay?: boolean
  onEnd?(): void
}

/** Plays a film. The player fills whatever holds it. */
export function VideoPlayer({ src, title, poster, autoPlay = false, onEnd }: VideoPlayerProps) {
  const player = useRef<MediaPlayerInstance>(null)
  const [started, setStarted] = useState(false)

  /** Turns off the sound, because the web view lets no film with sound begin by itself. */
  function playMuted(): void {
    if (!player.current) return
    player.current.muted = true
    player.current.play().catch(() => {})
  }

  return (
    // The frame cuts off its content: the player is much higher than what is seen of it, and must not stretch whatever
    // holds it.
    <div className="relative size-full overflow-hidden bg-ink-strong">
      <MediaPlayer
        ref={player}
        src={src}
        title={title}
        autoPlay={autoPlay}
        // The film's host hears nothing of people who don't play it.
        load={autoPlay ? 'visible' : 'play'}
        // The library would ask the video service for a poster, and keep each player that waits for the answer.
        posterLoad="custom"
        playsInline
        onProviderChange={(provider) => {
          if (!isYouTubeProvider(provider)) return
          provider.cookies = false
          // After this the player gets no answer to its last message any more, and nobody waits for one.
          provider.destroy = () => {}
          if (frameOrigin) Object.assign(provider, { getOrigin: () => frameOrigin })
        }}
        onPlay={() => setStarted(true)}
        onEnded={onEnd}
        onAutoPlayFail={playMuted}
        // The player takes keys by itself. Its outline is a layer of its own, because the film would cover the usual
        // one.
        className="absolute! inset-0 size-full after:pointer-events-none after:absolute after:inset-0 after:border-white focus-visible:after:border-2"
      >
        <MediaProvider className="isolate" />
        {started ? (
          <VideoControls />
        ) : (
          <PlayButton
            aria-label={`Play ${title}`}
            className="absolute inset-0 grid place-items-center bg-ink-strong bg-cover bg-center"
            style={poster ? { backgroundImage: `url("${CSS.escape(poster)}")` } : undefined}
          >
            {autoPlay ? (
              <Spinner className="size-8 text-white" />
            ) : (
              <span className="grid size-14 place-items-center rounded-pill bg-ink/85 text-white shadow-lg">
                <Play className="ml-0.5 size-6 fill-current" aria-hidden />
              </span>
            )}
          </PlayButton>
        )}
      </MediaPlayer>
    </div>
  )
}

function VideoControls() {
  const isPaused = useMediaState('paused')
  const isMuted = useMediaState('muted')
  const isFullscreen = useMediaState('fullscreen')
  const [PlayIcon, MuteIcon, SizeIcon] = [
    isPaused ? Play : Pause,
    isMuted ? VolumeX : Volume2,
    isFullscreen ? Minimize : Maximize,
  ]
  return (
    <>
      <Gesture event="pointerup" action="toggle:paused" className="absolute inset-0" />
      <Controls.Root className="absolute inset-0 flex flex-col justify-end opacity-0 transition-opacity data-visible:opacity-100">
        <Controls.Group className="bg-linear-to-t from-ink-strong/80 to-transparent px-3 pt-10 pb-2">
          <TimeSlider.Root className="group relative flex h-5 w-full items-center rounded-small focus-visible:outline-white">
            <TimeSlider.Track className="relative h-1 w-full overflow-hidden rounded-pill bg-white/25">
              <TimeSlider.Progress className="absolute h-full w-(--slider-progress) bg-white/40" />
              <TimeSlider.TrackFill className="absolute h-full w-(--slider-fill) bg-white" />
            </TimeSlider.Track>
            <TimeSlider.Thumb className="absolute left-(--slider-fill) size-3 -translate-x-1/2 rounded-pill bg-white opacity-0 transition-opacity group-hover:opacity-100 group-focus-visible:opacity-100" />
          </TimeSlider.Root>
          <div className="flex items-center gap-1 text-caption text-white">
            <PlayButton className={controlButton}>
              <PlayIcon className="size-4.5" aria-hidden />
            </PlayButton>
            <MuteButton className={controlButton}>
              <MuteIcon className="size-4.5" aria-hidden />
            </MuteButton>
            <span className="ml-1 flex gap-1 tabular-nums">
              <Time type="current" />/<Time type="duration" />
            </span>
            <span className="flex-1" />
            <FullscreenButton className={controlButton}>
              <SizeIcon className="size-4.5" aria-hidden />
            </FullscreenButton>
          </div>
        </Controls.Group>
      </Controls.Root>
    </>
  )
}
