import WebKit from 'gi://WebKit2?version=4.1'
import type { Native } from '../../../gjs/native'
import type { Link } from '../../hosted/link'
import type { CoreCalls } from '../../hosted/protocol'

const SHARES_MEDIA = `document.querySelector('iframe[allow*=microphone i], iframe[allow*=camera i]') !== null`

interface PermissionDeps {
  view: Native
  core: Link<CoreCalls>
  /** Whether the view shows the application's own page now. */
  showsOwnPage(): boolean
  /** Runs an expression where the page can't reach it. */
  evaluate(expression: string): Promise<unknown>
}

/** What a page asks for, such as the microphone, is for the core to decide. */
export function passOnPermissionRequests({ view, core, showsOwnPage, evaluate }: PermissionDeps): void {
  async function isFromAppPage(request: Native, permission: string): Promise<boolean> {
    if (!showsOwnPage()) return false
    if (request instanceof WebKit.WebsiteDataAccessPermissionRequest) return false
    // A frame can ask for what the page shares with it, and nothing tells its question from the page's own.
    return permission !== 'media' || !(await evaluate(SHARES_MEDIA))
  }

  view.connect('permission-request', (_: unknown, request: Native) => {
    const { permission, mediaTypes } = describe(request)
    const decided = isFromAppPage(request, permission).then((fromAppPage) =>
      core.ask('decidePermission', permission, mediaTypes, fromAppPage),
    )
    decided.then(
      (granted) => (granted ? request.allow() : request.deny()),
      () => request.deny(),
    )
    return true
  })
}

function describe(request: Native): { permission: string; mediaTypes: string[] } {
  if (request instanceof WebKit.UserMediaPermissionRequest) {
    const audio = WebKit.user_media_permission_is_for_audio_device(request)
    const video = WebKit.user_media_permission_is_for_video_device(request)
    return { permission: 'media', mediaTypes: [...(audio ? ['audio'] : []), ...(video ? ['video'] : [])] }
  }
  // The page wants to know the names of the microphones.
  if (request instanceof WebKit.DeviceInfoPermissionRequest)
    return { permission: 'media', mediaTypes: ['audio'] }
  if (request instanceof WebKit.NotificationPermissionRequest)
    return { permission: 'notifications', mediaTypes: [] }
  return { permission: 'other', mediaTypes: [] }
}
