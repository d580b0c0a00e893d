import { useEffect, useState } from 'preact/hooks';

/** Movement of a pointer between press and release, in milliseconds and pixels. */
export interface PointerMovement {
  readonly duration: number;
  readonly right: number;
  readonly down: number;
}

interface Start {
  readonly id: number;
  readonly time: number;
  readonly x: number;
  readonly y: number;
}

/** Tracks one pointer at a time. A second finger ends the tracking, and isn't tracked either. */
export class PointerTrack {
  #start: Start | undefined;

  /** Returns whether this pointer is being tracked now. */
  begin({ pointerId, timeStamp, clientX, clientY }: PointerEvent): boolean {
    // A mouse whose button was released outside the element comes back with the same id.
    const isAlone = !this.#start || this.#start.id === pointerId;
    this.#start = isAlone ? { id: pointerId, time: timeStamp, x: clientX, y: clientY } : undefined;
    return isAlone;
  }

  isTracking({ pointerId }: PointerEvent): boolean {
    return this.#start?.id === pointerId;
  }

  /** Returns the movement of the pointer, or undefined if it wasn't tracked. */
  end(event: PointerEvent): PointerMovement | undefined {
    const start = this.#start;
    if (!start || !this.isTracking(event)) return undefined;
    this.reset();
    return { duration: event.timeStamp - start.time, right: event.clientX - start.x, down: event.clientY - start.y };
  }

  readonly reset = (): void => {
    this.#start = undefined;
  };
}

export function usePointerTrack(isDisabled: boolean): PointerTrack {
  const [track] = useState(() => new PointerTrack());
  useEffect(() => {
    if (isDisabled) track.reset();
  }, [isDisabled, track]);
  return track;
}
