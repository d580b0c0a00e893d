import { useEffect, useState } from 'preact/hooks';

/** What a pointer did between its going down and its coming up: milliseconds and pixels. */
export interface PointerWay {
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

/** Follows one pointer at a time. A second finger ends that, and is not followed either. */
export class PointerTrack {
  #start: Start | undefined;

  /** Whether this pointer is followed now. */
  begin({ pointerId, timeStamp, clientX, clientY }: PointerEvent): boolean {
    // A mouse that was let go elsewhere comes back under its old id.
    const isAlone = !this.#start || this.#start.id === pointerId;
    this.#start = isAlone ? { id: pointerId, time: timeStamp, x: clientX, y: clientY } : undefined;
    return isAlone;
  }

  follows({ pointerId }: PointerEvent): boolean {
    return this.#start?.id === pointerId;
  }

  /** The way of the pointer, unless it is another one than that which was followed. */
  end(event: PointerEvent): PointerWay | undefined {
    const start = this.#start;
    if (!start || !this.follows(event)) return undefined;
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
