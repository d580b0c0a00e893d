/*
 * Runs a group's children side by side and counts their ends, so that the group's own end callback
 * runs when the count reaches 0.
 */
import { Playable } from './playable.ts';
import { PlayableGroup } from './playableGroup.ts';

/** Plays animations at the same time, and ends with the last one. */
export class ParallelPlayable extends PlayableGroup {
  #runningCount: number | undefined;

  override getDuration(): number {
    return Math.max(0, ...this.children.map((child) => child.getDuration()));
  }

  override initialize(): void {
    for (const child of this.children) child.initialize();
  }

  protected override Start(): void {
    // The callbacks are added only on the first start, and before any child plays, so that even a
    // child that ends immediately is counted.
    if (this.#runningCount === undefined) {
      this.#runningCount = this.children.length;
      for (const child of this.children) Playable.appendOnEnd(child, () => this.#countEnd());
    }
    for (const child of this.children) child.play(true);
  }

  protected override StopChildren(jumpToEnd: boolean): void {
    for (const child of this.children) child.stop(jumpToEnd);
  }

  #countEnd(): void {
    this.#runningCount = (this.#runningCount ?? 0) - 1;
    if (this.#runningCount === 0) this.CallOnEnd();
  }
}
