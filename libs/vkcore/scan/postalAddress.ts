import type { CardText } from './cardText.ts';

/** The lines in which an address was found. */
export interface AddressLines {
  code?: string;
  street?: string;
}

const codeAfterWord = /([a-zA-Z]{2,}[\s]+)\b(\d{5}(?:[-]\d{4})?)/;
const streetLine = /^\d{1,5}\p{L}?,?(?:\s[\p{L}\p{M}'’.?]+)+(?<=[\p{L}\p{M}])(?![\p{L}\p{M}\d_])/u;

/** Returns "CA" for "Redwood City, CA", and "New York" for "New York". */
function findState(text: string): string {
  const index = text.slice(text.lastIndexOf(',') + 1).trim();
  const words = index.split(/\s+/);
  const last = words.at(-1) ?? '';
  return words.length > 1 && last === last.toUpperCase() ? last : index;
}

export function readPostalCode(card: CardText, line: string, address: AddressLines): void {
  const code = card.isUsed(line) ? undefined : codeAfterWord.exec(line)?.[2];
  if (!code) return;
  card.use(line);
  address.code = line;
  card.fields.set('PostalCode', code);
  const state = findState(line.slice(0, line.indexOf(code)).trim());
  if (state) card.fields.set('State', state);
}

export function readStreet(card: CardText, line: string, address: AddressLines): void {
  const [street] = streetLine.exec(line) ?? [];
  if (!street) return;
  card.use(line);
  address.street = line;
  card.fields.set('AddressLine1', street);
}

/** Reads the city and the second address line from the text between the street and the state. */
export function readTown({ fields, lines }: CardText, { code = '', street = '' }: AddressLines): void {
  const [line1, state] = [fields.get('AddressLine1'), fields.get('State')];
  if (!line1 || !state) return;
  const [codeAt, streetAt] = [lines.indexOf(code), lines.indexOf(street)];
  const ordered = codeAt < streetAt ? lines.with(codeAt, street).with(streetAt, code) : lines;
  const text = ordered.join('\n');
  const start = text.indexOf(line1) + line1.length;
  const end = text.lastIndexOf(state);
  if (end < start) return;
  const pieces = text.slice(start, end).trim().replace(/,\s*$/, '').replace(/^,/, '').split(/[\n,]/);
  const town = pieces.at(-1)?.trim();
  const line2 = pieces.length > 3 ? '' : pieces.slice(0, -1).join(',').trim();
  if (town) fields.set('City', town);
  if (line2) fields.set('AddressLine2', line2);
}
