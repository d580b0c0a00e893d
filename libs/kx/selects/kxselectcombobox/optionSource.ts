import { keepMatching, leavesOf, makeMatcher, type OptionItem } from './optionItem.ts';

export interface FoundOptions {
  readonly items: readonly OptionItem[];
  /** Whether there are more matches than can be shown. */
  readonly hasMore: boolean;
  /** Whether matches may be missing because the search failed. */
  readonly hasFailed?: boolean;
}

/** Provides the options of a choice field. */
export interface OptionSource {
  /** Whether it's fast enough to search on every keystroke. */
  readonly isImmediate: boolean;
  /** If there are too many matches, those among the `shown` options come first. */
  find(text: string, maximum: number, shown?: readonly OptionItem[]): FoundOptions | Promise<FoundOptions>;
  /** Values without an option are missing in the answer. */
  findByValues(values: readonly unknown[]): readonly OptionItem[] | Promise<readonly OptionItem[]>;
}

/** Options that need no request. They are read again for every search, because elements can change at any time. */
export class LocalOptions implements OptionSource {
  readonly isImmediate = true;

  constructor(private readonly read: () => readonly OptionItem[]) {}

  find(text: string): FoundOptions {
    const items = this.read();
    return { items: text ? keepMatching(items, makeMatcher(text)) : items, hasMore: false };
  }

  findByValues(): readonly OptionItem[] {
    return [...leavesOf(this.read())];
  }
}
