import { LengthFilter } from '../../locale/validation/lengthFilter.ts';
import type { LengthOption } from './textOptions.ts';

const announcementDelay = 500;

/** A field with a maximum text length. */
export interface LimitedField {
  readonly input: HTMLInputElement | HTMLTextAreaElement;
  readonly root: HTMLElement;
  /** Contains the text and the elements beside it. */
  readonly container: HTMLElement;
  /** Prefix for the class names of the field's parts. */
  readonly styleClass: string;
  getText(key: string, parameters: object): string;
}

/** Enforces the maximum length of a text, and shows and announces how many characters are left. */
export class LengthLimit {
  readonly #filter: LengthFilter;
  readonly #liveRegion = document.createElement('div');
  readonly #polite = document.createElement('div');
  readonly #assertive = document.createElement('div');
  #counter: HTMLElement | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #lastText = '';

  constructor(
    private readonly field: LimitedField,
    private readonly max: number,
    private readonly option: LengthOption,
  ) {
    this.#filter = new LengthFilter({ max, countBy: option.countBy ?? 'codePoint' });
    this.#liveRegion.className = `kx-helper-hidden-accessible ${field.styleClass}-live`;
    this.#polite.ariaLive = 'polite';
    this.#assertive.ariaLive = 'assertive';
    this.#liveRegion.append(this.#polite, this.#assertive);
  }

  /** Returns the proposed text, or the previous one if the proposed text is too long. */
  filter(previous: string, proposed: string): string {
    return this.#filter.filter(previous, proposed);
  }

  /** Announces immediately that a text was too long for the field. */
  announceExcess(accepted: string, proposed: string): void {
    if (accepted.length < proposed.length) {
      // Clears the text first, because screen readers don't announce an unchanged text.
      this.#assertive.textContent = '';
      this.#assertive.textContent = this.field.getText('accessibleMaxLengthExceeded', { len: this.max });
    } else if (proposed !== this.#lastText) {
      this.#assertive.textContent = '';
    }
    this.#lastText = accepted;
  }

  /** Shows how many characters are left, and announces it after a pause in typing. */
  showRemaining(text: string, isEditable: boolean): void {
    const chars = this.max - this.#filter.calcLength(text);
    if (isEditable && this.option.counter === 'remaining') this.#showCounter(chars);
    else this.#removeCounter();
    const remaining = isEditable ? this.field.getText('accessibleMaxLengthRemaining', { chars }) : '';
    if (!this.#liveRegion.parentNode) {
      // Screen readers don't announce a text that is added together with its live region. So a new form stays silent.
      this.#polite.textContent = remaining;
      this.field.root.append(this.#liveRegion);
      return;
    }
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => {
      this.#polite.textContent = remaining;
    }, announcementDelay);
  }

  remove(): void {
    clearTimeout(this.#timer);
    this.#liveRegion.remove();
    this.#removeCounter();
  }

  #showCounter(chars: number): void {
    const { container, input, styleClass } = this.field;
    if (!this.#counter) {
      this.#counter = document.createElement('div');
      this.#counter.className = `${styleClass}-counter-container`;
      // Hidden from screen readers, because the live region announces it after a pause.
      this.#counter.ariaHidden = 'true';
      const text = document.createElement('span');
      text.className = `${styleClass}-counter`;
      this.#counter.append(text);
      this.#counter.addEventListener('click', () => input.focus());
      container.append(this.#counter);
    }
    const [text] = this.#counter.children;
    if (text) text.textContent = String(chars);
  }

  #removeCounter(): void {
    this.#counter?.remove();
    this.#counter = undefined;
  }
}
