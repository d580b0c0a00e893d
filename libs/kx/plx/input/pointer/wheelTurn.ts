/** Pause after which the next wheel event begins a new turn, in milliseconds. */
const PAUSE = 300;

/**
 * Decides whether the drawing or the page scrolls. All wheel events in quick succession belong to one turn, and go to
 * the same target.
 */
export class WheelTurn {
  #last: { readonly time: number; readonly isForDrawing: boolean } | undefined;

  /** Returns whether the event is for the drawing. `canMove` is only called when a turn begins. */
  isForDrawing({ timeStamp, cancelable }: Pick<Event, 'timeStamp' | 'cancelable'>, canMove: () => boolean): boolean {
    const last = this.#last && timeStamp - this.#last.time < PAUSE ? this.#last : undefined;
    // Browsers don't allow canceling a scroll of the page that has already begun.
    const isForDrawing = cancelable && (last?.isForDrawing ?? canMove());
    this.#last = { time: timeStamp, isForDrawing };
    return isForDrawing;
  }
}
