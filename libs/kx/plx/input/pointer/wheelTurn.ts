/** How long a wheel rests before its next step begins a new turn, in milliseconds. */
const PAUSE = 300;

/** A drawing that can move takes a turn of the wheel as a whole, with all steps that follow each other closely. Else the page scrolls. */
export class WheelTurn {
  #last: { readonly time: number; readonly isOwn: boolean } | undefined;

  /** Whether the step is for the drawing. Whether that can move is only asked when a turn begins. */
  isOwn({ timeStamp, cancelable }: Pick<Event, 'timeStamp' | 'cancelable'>, canMove: () => boolean): boolean {
    const last = this.#last && timeStamp - this.#last.time < PAUSE ? this.#last : undefined;
    // Browsers let nobody cancel what has begun to scroll the page.
    const isOwn = cancelable && (last?.isOwn ?? canMove());
    this.#last = { time: timeStamp, isOwn };
    return isOwn;
  }
}
