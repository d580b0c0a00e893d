/** What the workbench can do to a piece, with the labels of its buttons. */
export const options = [
  ['phone', 'Phone'],
  ['rtl', 'Right to left'],
  ['large', 'Large text'],
  ['alone', 'Alone'],
] as const;

export type Option = (typeof options)[number][0];

/** What the page shows, as its address says it: `#theme/colours?rtl&large`. */
export interface Address {
  /** Area and name, or the name alone; empty for the list. */
  readonly piece: string;
  readonly chosen: ReadonlySet<Option>;
}

export function parseAddress(hash: string): Address {
  const [piece = '', query = ''] = hash.replace(/^#/, '').split('?');
  const names = query.split('&');
  return { piece, chosen: new Set(options.map(([name]) => name).filter((name) => names.includes(name))) };
}

export function formatAddress({ piece, chosen }: Address): string {
  return `#${piece}${chosen.size > 0 ? `?${[...chosen].join('&')}` : ''}`;
}
