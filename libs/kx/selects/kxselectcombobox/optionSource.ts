import { keepMatching, leavesOf, makeMatcher, type OptionItem } from './optionItem.ts';

export interface Found {
  readonly items: readonly OptionItem[];
  /** Whether others match, too, which are too many to show. */
  readonly hasMore: boolean;
}

/** Where the options of a choice come from. */
export interface OptionSource {
  /** Whether it answers fast enough to be asked for every letter. */
  readonly isImmediate: boolean;
  find(text: string, maximum: number): Found | Promise<Found>;
  /** Values that no option has are missing in the answer. */
  findByValues(values: readonly unknown[]): readonly OptionItem[] | Promise<readonly OptionItem[]>;
}

/** Options that the page has at hand. Those that are elements may change at any time, so they are read when asked for. */
export class LocalOptions implements OptionSource {
  readonly isImmediate = true;

  constructor(private readonly read: () => readonly OptionItem[]) {}

  find(text: string): Found {
    const items = this.read();
    return { items: text ? keepMatching(items, makeMatcher(text)) : items, hasMore: false };
  }

  findByValues(): readonly OptionItem[] {
    return [...leavesOf(this.read())];
  }
}
