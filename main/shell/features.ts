/** What this build has switched on. */
const FEATURE_FLAGS = {
  nativeAudioCapture: true,
  mainDictationRuntime: true,
  destroyMainWindowOnClose: true,
}

/** The core dictates by itself, without a page. */
const isMainDictationRuntimeEnabled = () =>
  FEATURE_FLAGS.nativeAudioCapture && FEATURE_FLAGS.mainDictationRuntime

/** The main window may be missing for as long as nobody looks at it. */
export const isDestroyMainWindowOnCloseEnabled = () =>
  FEATURE_FLAGS.destroyMainWindowOnClose && isMainDictationRuntimeEnabled()
