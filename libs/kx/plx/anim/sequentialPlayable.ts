import { Playable } from './playable.ts';
import { PlayableGroup } from './playableGroup.ts';

/** Plays animations one after another. */
export class SequentialPlayable extends PlayableGroup {
  #isStarted = false;
  #index = 0;

  override getDuration(): number {
    return this.children.reduce((sum, child) => sum + child.getDuration(), 0);
  }

  /**
   * Initializes only the first animation. Each of the others starts from the state that the previous one leaves behind.
   */
  override initialize(): void {
    this.children[0]?.initialize();
  }

  protected override Start(): void {
    if (!this.#isStarted) {
      this.#isStarted = true;
      for (const child of this.children) Playable.appendOnEnd(child, () => this.#playNext());
    }
    this.children[this.#index]?.play(true);
  }

  /** Stops all remaining animations in order, since the end of each one starts the next. */
  protected override StopChildren(jumpToEnd: boolean): void {
    for (const child of this.children.slice(this.#index)) child.stop(jumpToEnd);
  }

  #playNext(): void {
    this.#index++;
    const next = this.children[this.#index];
    if (next) next.play(true);
    else this.CallOnEnd();
  }
}
