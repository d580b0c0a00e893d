import './tapPause.css';

/** Milliseconds that users need to notice that something else is now under their finger. */
const reactionTime = 300;

/** Ignores taps for a moment after content has moved. Otherwise, a tap could hit another record than the user saw. */
export class TapPause {
  #cards: readonly unknown[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** `findParent` returns the parent of the content, such as the list with the cards. */
  constructor(private readonly findParent: () => Element | null) {}

  /** Call this when the content begins to move. `motionTime` is the duration of the motion in milliseconds. */
  start(motionTime = 0): void {
    const parent = this.findParent();
    if (!parent) return;
    parent.classList.add('taps-paused');
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => parent.classList.remove('taps-paused'), motionTime + reactionTime);
  }

  /** Call this with all cards, or their keys, when they have changed. */
  update(cards: readonly unknown[]): void {
    const haveMoved = this.#cards.some((card, index) => card !== cards[index]);
    this.#cards = [...cards];
    if (haveMoved) this.start();
  }

  end(): void {
    clearTimeout(this.#timer);
    this.findParent()?.classList.remove('taps-paused');
  }
}
