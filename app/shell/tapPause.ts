import './tapPause.css';

/** Milliseconds that users need to notice that another record is now under their finger. */
const reactionTime = 300;

/** Ignores taps for a moment after cards have moved. Otherwise, a tap could hit another record than the user saw. */
export class TapPause {
  #cards: readonly unknown[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** `findList` returns the parent of the cards. */
  constructor(private readonly findList: () => Element | null) {}

  /** Call this with all cards, or their keys, when they have changed. */
  update(cards: readonly unknown[]): void {
    const haveMoved = this.#cards.some((card, index) => card !== cards[index]);
    this.#cards = [...cards];
    const list = this.findList();
    if (!haveMoved || !list) return;
    list.classList.add('taps-paused');
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => list.classList.remove('taps-paused'), reactionTime);
  }

  end(): void {
    clearTimeout(this.#timer);
  }
}
