import { LengthFilter } from '../../locale/validation/lengthFilter.ts';
import type { LengthOption } from './textOptions.ts';

const announcementDelay = 500;

/** The field whose text is limited. */
export interface LimitedField {
  readonly input: HTMLInputElement | HTMLTextAreaElement;
  readonly root: HTMLElement;
  /** Stands around the text and what belongs beside it. */
  readonly container: HTMLElement;
  /** Begins the classes of its parts. */
  readonly styleClass: string;
  getText(key: string, parameters: object): string;
}

/** Keeps a text within its length, and lets everybody know how much more can be written. */
export class LengthLimit {
  readonly #filter: LengthFilter;
  readonly #region = document.createElement('div');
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
    this.#region.className = `kx-helper-hidden-accessible ${field.styleClass}-live`;
    this.#polite.ariaLive = 'polite';
    this.#assertive.ariaLive = 'assertive';
    this.#region.append(this.#polite, this.#assertive);
  }

  /** The proposed text, or what can stay when that is too long. */
  filter(previous: string, proposed: string): string {
    return this.#filter.filter(previous, proposed);
  }

  /** Tells at once when a text was too long for the field. */
  tell(kept: string, proposed: string): void {
    if (kept.length < proposed.length) {
      // The same text again would be no news.
      this.#assertive.textContent = '';
      this.#assertive.textContent = this.field.getText('accessibleMaxLengthExceeded', { len: this.max });
    } else if (proposed !== this.#lastText) {
      this.#assertive.textContent = '';
    }
    this.#lastText = kept;
  }

  /** Shows how much more can be written, and tells it after a pause in the typing. */
  follow(text: string, isEditable: boolean): void {
    const chars = this.max - this.#filter.calcLength(text);
    if (isEditable && this.option.counter === 'remaining') this.#showCounter(chars);
    else this.#removeCounter();
    const remaining = isEditable ? this.field.getText('accessibleMaxLengthRemaining', { chars }) : '';
    if (!this.#region.parentNode) {
      // What comes into the page with its region is not read out, so that a new form stays silent.
      this.#polite.textContent = remaining;
      this.field.root.append(this.#region);
      return;
    }
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => {
      this.#polite.textContent = remaining;
    }, announcementDelay);
  }

  remove(): void {
    clearTimeout(this.#timer);
    this.#region.remove();
    this.#removeCounter();
  }

  #showCounter(chars: number): void {
    const { container, input, styleClass } = this.field;
    if (!this.#counter) {
      this.#counter = document.createElement('div');
      this.#counter.className = `${styleClass}-counter-container`;
      // The region tells it when there is time.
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
