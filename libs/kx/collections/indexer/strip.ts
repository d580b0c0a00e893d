/** Part of a long list, such as all names with the same first letter. */
export type IndexerSection = string | { readonly label: string };

/** Item of the strip: one section, or a separator for sections that don't fit. */
export type StripItem =
  | { readonly kind: 'section'; readonly section: IndexerSection }
  | { readonly kind: 'between'; readonly sections: readonly IndexerSection[] };

export const labelOf = (section: IndexerSection): string => (typeof section === 'string' ? section : section.label);

/**
 * Returns the items of a strip. If not all sections fit, separators replace some of them. `capacity` counts labeled
 * items, including the one for entries without a section, but not the separators, which are almost flat.
 */
export function fillStrip(sections: readonly IndexerSection[], capacity: number): readonly StripItem[] {
  const count = sections.length;
  const skippedCount = count < capacity ? 0 : Math.floor((count + 1) / Math.max(1, capacity)) + 1;
  const items: StripItem[] = [];
  for (let index = 0; index < count; ) {
    const section = sections[index];
    if (section !== undefined) items.push({ kind: 'section', section });
    // The last section always has a label.
    const next = index === count - 1 ? count : Math.min(index + skippedCount + 1, count - 1);
    const between = sections.slice(index + 1, next);
    if (between.length > 0) items.push({ kind: 'between', sections: between });
    index = next;
  }
  return items;
}
