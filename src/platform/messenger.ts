export interface MessengerHost {
  /** In GCJ-02, the coordinates of the country's maps. */
  getPosition(): Promise<{ latitude: number; longitude: number; address?: string }>
  previewFile(file: { url: string; size: number }): Promise<void>
  share(card: { title: string; description?: string; link: string; picture?: string }): Promise<void>
  drawMap(element: HTMLElement, view: MapView): void
}

/** In GCJ-02; the radius counts metres. */
export interface MapView {
  position: { latitude: number; longitude: number; address?: string }
  circle?: { latitude: number; longitude: number; radius: number }
  zoom?: number
}

declare global {
  interface Window {
    /** Set by the messenger's own page before the client starts. */
    messengerHost?: MessengerHost
  }
}

export const messengerHost = () => window.messengerHost
