/** Something that was stored at a certain time. */
export class TimedDescrip {
  /** Milliseconds since 1970. */
  timestamp = 0;

  getTimestamp(): number {
    return this.timestamp;
  }

  setTimestamp(timestamp: number): void {
    this.timestamp = timestamp;
  }
}
