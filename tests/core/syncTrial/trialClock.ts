/** The clock of the phone. It jumps, as on one that was wrong until the network told it the time. */
export class TrialClock {
  #ahead = 0;

  /** Calling the result gives the machine its own time back. */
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
