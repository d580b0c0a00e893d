export interface Position {
  readonly coords: {
    readonly latitude: number;
    readonly longitude: number;
    /** In meters. */
    readonly accuracy: number;
  };
  /** Milliseconds since 1970. */
  readonly timestamp: number;
}

export interface Geolocation {
  /**
   * Rejects if the user refuses, or if the device can't find its position. The error's cause is a code of
   * `GeolocationPositionError`.
   */
  currentPosition(options?: PositionOptions): Promise<Position>;
}

export class BrowserGeolocation implements Geolocation {
  currentPosition(options?: PositionOptions): Promise<Position> {
    return new Promise((resolve, reject) => {
      navigator.geolocation.getCurrentPosition(
        ({ coords: { latitude, longitude, accuracy }, timestamp }) =>
          resolve({ coords: { latitude, longitude, accuracy }, timestamp }),
        ({ message, code }) => reject(new Error(message, { cause: code })),
        options,
      );
    });
  }
}
