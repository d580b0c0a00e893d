import { compareValues } from '../../kernel/equality.ts';

/** An option of a choice field, or a group of options. */
export interface OptionItem {
  readonly value: unknown;
  readonly label: string;
  readonly disabled?: boolean;
  /** True if the user can't remove the option after it was chosen. */
  readonly locked?: boolean;
  /** Only for groups. */
  readonly children?: readonly OptionItem[];
}

/** Names of the row members that contain the properties of an option. */
export interface OptionsKeys {
  readonly label?: string | null;
  readonly value?: string | null;
  readonly children?: string | null;
  /** Names for the rows in a group. */
  readonly childKeys?: OptionsKeys | null;
}

/** A chosen value with its text. */
export interface ValueOption {
  readonly value?: unknown;
  readonly label?: string | null;
}

export function readMember(row: unknown, name: string): unknown {
  return typeof row === 'object' && row !== null ? Reflect.get(row, name) : undefined;
}

/** Converts a row of the application to an option. The row isn't changed. */
export function toOptionItem(row: unknown, keys?: OptionsKeys | null): OptionItem {
  const read = (name: 'label' | 'value' | 'children') => readMember(row, keys?.[name] ?? name) ?? readMember(row, name);
  const value = read('value');
  const children = read('children');
  return {
    value,
    label: String(read('label') ?? value ?? ''),
    ...(readMember(row, 'disabled') === true && { disabled: true }),
    ...(readMember(row, 'locked') === true && { locked: true }),
    ...(Array.isArray(children) &&
      children.length > 0 && { children: children.map((child: unknown) => toOptionItem(child, keys?.childKeys)) }),
  };
}

/** Returns the options that can be chosen, including those in groups. */
export function* leavesOf(items: readonly OptionItem[]): Generator<OptionItem, void, undefined> {
  for (const item of items) {
    if (item.children) yield* leavesOf(item.children);
    else yield item;
  }
}

export function findOption(items: readonly OptionItem[], value: unknown): OptionItem | undefined {
  for (const item of leavesOf(items)) if (compareValues(item.value, value)) return item;
  return undefined;
}

/** Returns a function that checks whether a label contains the text, ignoring case. */
export function makeMatcher(text: string): (label: string) => boolean {
  const searchText = text.toLocaleLowerCase();
  return (label) => label.toLocaleLowerCase().includes(searchText);
}

/** Returns the matching options in their groups. The names of groups aren't compared. */
export function keepMatching(items: readonly OptionItem[], matches: (label: string) => boolean): readonly OptionItem[] {
  return items.flatMap((item) => {
    if (!item.children) return matches(item.label) ? [item] : [];
    const children = keepMatching(item.children, matches);
    return children.length > 0 ? [{ ...item, children }] : [];
  });
}
