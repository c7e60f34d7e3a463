/*
 * Records from the microphone and measures how long a sound lasts. The recorder collects pieces
 * while it runs; `stop` waits for the last of them, releases the microphone and joins them into
 * one file.
 */
import { describeFile, type PickedFile } from './files.ts'

export interface Recording extends PickedFile {
  seconds: number
}

export interface Recorder {
  /** Ends the recording; null when nothing was heard. */
  stop(): Promise<Recording | null>
}

export async function recordSound(): Promise<Recorder | null> {
  const microphone = await navigator.mediaDevices?.getUserMedia({ audio: true }).catch(() => null)
  if (!microphone) return null
  const recorder = new MediaRecorder(microphone)
  const pieces: Blob[] = []
  const started = Date.now()
  // Listens from the start, so that `stop` also resolves when the recording has ended by itself
  // before.
  const ended = new Promise(resolve => { recorder.onstop = resolve })
  recorder.ondataavailable = ({ data }) => data.size && pieces.push(data)
  recorder.start()

  return {
    async stop() {
      const seconds = Math.round((Date.now() - started) / 1000)
      if (recorder.state !== 'inactive') recorder.stop()
      await ended
      for (const track of microphone.getTracks()) track.stop()
      if (!pieces.length) return null
      // For example, `audio/webm;codecs=opus` becomes the type `audio/webm` and the file ending
      // `webm`.
      const type = recorder.mimeType.split(';')[0]!
      return { ...describeFile(new File(pieces, `${started}.${type.split('/')[1]}`, { type })), seconds }
    },
  }
}

export const soundSeconds = (address: string) => new Promise<number | null>(resolve => {
  const sound = new Audio()
  sound.preload = 'metadata'
  // A file that does not state its length can report Infinity, which becomes null here.
  sound.onloadedmetadata = () => resolve(Number.isFinite(sound.duration) ? sound.duration : null)
  sound.onerror = () => resolve(null)
  sound.src = address
})
