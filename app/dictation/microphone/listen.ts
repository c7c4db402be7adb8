/** A microphone that the page itself listens to, apart from any take. */
export interface OpenMicrophone {
  /** How strong each frequency is, 0 to 255, lowest first. */
  readMagnitudes(): Uint8Array
  close(): void
}

const FFT_SIZE = 256
const SMOOTHING = 0.8

/**
 * Opens a microphone, where null is the system's own choice. It rejects when the device is not there or may not be
 * used.
 */
export async function openMicrophone(deviceId: string | null): Promise<OpenMicrophone> {
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: {
      echoCancellation: true,
      noiseSuppression: true,
      autoGainControl: true,
      ...(deviceId && { deviceId: { exact: deviceId } }),
    },
  })
  const stopTracks = () => {
    for (const track of stream.getTracks()) track.stop()
  }
  try {
    const context = new AudioContext()
    const analyser = new AnalyserNode(context, { fftSize: FFT_SIZE, smoothingTimeConstant: SMOOTHING })
    context.createMediaStreamSource(stream).connect(analyser)
    const magnitudes = new Uint8Array(analyser.frequencyBinCount)
    return {
      readMagnitudes() {
        analyser.getByteFrequencyData(magnitudes)
        return magnitudes
      },
      close() {
        stopTracks()
        void context.close()
      },
    }
  } catch (error) {
    stopTracks()
    throw error
  }
}
