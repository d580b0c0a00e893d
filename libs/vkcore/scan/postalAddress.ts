/*
 * Picks a postal address out of the lines of a card. The postal code with its state and the street
 * are found by pattern, and their lines are noted in the shared `AddressLines` object. The town
 * must be read last, because it is cut from the text between the street and the state.
 */
import type { CardText } from './cardText.ts';

/** The lines in which the parts of an address were found. */
export interface AddressLines {
  codeLine?: string;
  streetLine?: string;
}

const codeAfterWord = /([a-zA-Z]{2,}[\s]+)\b(\d{5}(?:[-]\d{4})?)/;
/**
 * Takes "12 Main St" from "12 Main St, Springfield". The match must end with a whole word, so a
 * closing period is left out.
 */
const streetLine = /^\d{1,5}\p{L}?,?(?:\s[\p{L}\p{M}'’.?]+)+(?<=[\p{L}\p{M}])(?![\p{L}\p{M}\d_])/u;

/** Returns "CA" for "Redwood City, CA", and "New York" for "New York". */
function findState(text: string): string {
  const lastPart = text.slice(text.lastIndexOf(',') + 1).trim();
  const words = lastPart.split(/\s+/);
  const last = words.at(-1) ?? '';
  return words.length > 1 && last === last.toUpperCase() ? last : lastPart;
}

export function readPostalCode(card: CardText, line: string, address: AddressLines): void {
  const code = card.isRecognized(line) ? undefined : codeAfterWord.exec(line)?.[2];
  if (!code) return;
  card.markRecognized(line);
  address.codeLine = line;
  card.fields.set('PostalCode', code);
  const state = findState(line.slice(0, line.indexOf(code)).trim());
  if (state) card.fields.set('State', state);
}

export function readStreet(card: CardText, line: string, address: AddressLines): void {
  const [street] = streetLine.exec(line) ?? [];
  if (!street) return;
  card.markRecognized(line);
  address.streetLine = line;
  card.fields.set('AddressLine1', street);
}

/** Reads the city and the second address line from the text between the street and the state. */
export function readTown({ fields, lines }: CardText, { codeLine = '', streetLine = '' }: AddressLines): void {
  const [line1, state] = [fields.get('AddressLine1'), fields.get('State')];
  if (!line1 || !state) return;
  const [codeIndex, streetIndex] = [lines.indexOf(codeLine), lines.indexOf(streetLine)];
  // If the code line stands above the street line, the two trade places, so that the town follows
  // the street.
  const orderedLines = codeIndex < streetIndex ? lines.with(codeIndex, streetLine).with(streetIndex, codeLine) : lines;
  const text = orderedLines.join('\n');
  const start = text.indexOf(line1) + line1.length;
  // The last match counts, because a city can share its state's name, as in "New York, New York
  // 10001".
  const end = text.lastIndexOf(state);
  if (end < start) return;
  // For ", Suite 5, Springfield, " the last piece, "Springfield", is the town, and "Suite 5"
  // becomes the second address line. That line is dropped if there are more than three pieces.
  const pieces = text.slice(start, end).trim().replace(/,\s*$/, '').replace(/^,/, '').split(/[\n,]/);
  const town = pieces.at(-1)?.trim();
  const line2 = pieces.length > 3 ? '' : pieces.slice(0, -1).join(',').trim();
  if (town) fields.set('City', town);
  if (line2) fields.set('AddressLine2', line2);
}
