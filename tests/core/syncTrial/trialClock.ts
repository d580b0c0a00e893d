/** The phone's clock. It can jump, like one that was wrong until the network corrected it. */
export class TrialClock {
  #ahead = 0;

  /** Returns a function that restores the machine's time. */
  start(): () => void {
    const { now } = Date;
    Date.now = () => now.call(Date) + this.#ahead;
    return () => {
      Date.now = now;
    };
  }

  jump(hours: number): void {
    this.#ahead += hours * 3_600_000;
  }
}
