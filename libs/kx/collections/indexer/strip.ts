/** A part of a long list, such as all names with one first letter. */
export type IndexerSection = string | { readonly label: string };

/** What stands in the strip: one section, or those for which there is no room. */
export type StripItem =
  | { readonly kind: 'section'; readonly section: IndexerSection }
  | { readonly kind: 'between'; readonly sections: readonly IndexerSection[] };

export const labelOf = (section: IndexerSection): string => (typeof section === 'string' ? section : section.label);

/**
 * Chooses what a strip shows that has room for `fit` items, one of which stands for entries of no section. Where that is too few,
 * separators stand for the sections between those that are named. They count for nothing, since they are almost flat.
 */
export function fillStrip(sections: readonly IndexerSection[], fit: number): readonly StripItem[] {
  const count = sections.length;
  const skipped = count < fit ? 0 : Math.floor((count + 1) / Math.max(1, fit)) + 1;
  const items: StripItem[] = [];
  for (let index = 0; index < count; ) {
    const section = sections[index];
    if (section !== undefined) items.push({ kind: 'section', section });
    // The last section is always named.
    const next = index === count - 1 ? count : Math.min(index + skipped + 1, count - 1);
    const between = sections.slice(index + 1, next);
    if (between.length > 0) items.push({ kind: 'between', sections: between });
    index = next;
  }
  return items;
}
