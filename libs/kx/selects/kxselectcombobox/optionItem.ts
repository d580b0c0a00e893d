import { compareValues } from '../../kernel/equality.ts';

/** One of the options that a choice offers, or a group of them. */
export interface OptionItem {
  readonly value: unknown;
  readonly label: string;
  readonly disabled?: boolean;
  /** Once it is chosen, the user can't take it away. */
  readonly locked?: boolean;
  /** Only groups have them. */
  readonly children?: readonly OptionItem[];
}

/** The names under which the page's rows hold what an option needs. */
export interface OptionsKeys {
  readonly label?: string | null;
  readonly value?: string | null;
  readonly children?: string | null;
  /** The names one level further down. */
  readonly childKeys?: OptionsKeys | null;
}

/** A chosen value with its text, as pages keep it beside the value. */
export interface ValueOption {
  readonly value?: unknown;
  readonly label?: string | null;
}

export function readMember(row: unknown, name: string): unknown {
  return typeof row === 'object' && row !== null ? Reflect.get(row, name) : undefined;
}

/** Copies a row of the page into the form that choices work with. The row itself stays as it is. */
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

/** The options that can be chosen, in every group. */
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

/** Whether a text contains another one, in small letters or capitals. */
export function makeMatcher(text: string): (label: string) => boolean {
  const wanted = text.toLocaleLowerCase();
  return (label) => label.toLocaleLowerCase().includes(wanted);
}

/** The options that match, with the groups around them. A group whose own name matches is no match by itself. */
export function keepMatching(items: readonly OptionItem[], matches: (label: string) => boolean): readonly OptionItem[] {
  return items.flatMap((item) => {
    if (!item.children) return matches(item.label) ? [item] : [];
    const children = keepMatching(item.children, matches);
    return children.length > 0 ? [{ ...item, children }] : [];
  });
}
