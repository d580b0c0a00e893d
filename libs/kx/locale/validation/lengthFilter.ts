import { type CountBy, calcLength } from 'vdom-components/utils';

export interface LengthFilterOptions {
  readonly max: number;
  countBy?: CountBy;
}

/** Decides which text a field gets while the user is typing. */
export interface Filter {
  filter(previous: string | null | undefined, proposed: string): string;
}

/** Limits the length of a text while the user is typing. */
export class LengthFilter implements Filter {
  readonly #options: LengthFilterOptions;

  constructor(options: LengthFilterOptions) {
    const { max } = options;
    if (max && Number.isNaN(Number(max))) {
      throw new Error(`length filter's max option is not a number. max option is ${max}`);
    }
    if (!max || max < 1) throw new Error(`length filter's max option cannot be less than 1. max option is ${max}`);
    options.countBy ??= 'codePoint';
    this.#options = options;
  }

  /**
   * Returns the proposed text, or the previous one if the proposed one is too long. A text that is already too long can
   * get shorter.
   */
  filter(previous: string | null | undefined, proposed: string): string {
    const length = this.calcLength(proposed);
    return length <= this.#options.max || length < this.calcLength(previous) ? proposed : (previous ?? '');
  }

  calcLength(text: string | null | undefined): number {
    return calcLength(text, this.#options.countBy ?? 'codePoint');
  }
}
