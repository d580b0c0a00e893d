/*
 * Builds the text that is read aloud for a message: header, body, action labels, footer and global
 * action labels, in this order. Each payload type contributes a list of parts, in which a missing
 * part may be an empty string, because `speechTextOf` drops empty parts before it joins the rest.
 * Character references and tags are handled last, on the joined text.
 */
import type { Action, ConversationMessage, Field, Payload, Row } from './messages.ts';
import { isValidMessage } from './validation.ts';

/** Texts in the user's language that are read aloud. "{0}" is replaced with a number or a name. */
export interface SpeechStrings {
  /**
   * The attachment keys must end with the attachment's type, because `readBody` composes the key
   * from it.
   */
  readonly attachment_audio: string;
  readonly attachment_file: string;
  readonly attachment_image: string;
  readonly attachment_video: string;
  readonly card: string;
  readonly itemIterator: string;
  readonly linkField: string;
}

const separator = '; ';

/** Uses a replacement function, because the value may contain patterns such as "$&". */
const insertValue = (text: string, value: string | number) => text.replace('{0}', () => `${value}`);

const labelsOf = (actions: readonly Action[] = []) => actions.map(({ label }) => label).filter(Boolean);

/**
 * Only missing and empty values are skipped, so 0 and false are read. For a link, the label is
 * read instead of the address.
 */
const readFields = (fields: readonly Field[], strings: SpeechStrings) =>
  fields
    .filter(({ value }) => value !== undefined && value !== null && value !== '')
    .map(
      ({ displayType, label, value }) =>
        `${label}: ${displayType === 'link' ? insertValue(strings.linkField, label) : value}`,
    )
    .join(separator);

const readItems = (rows: readonly Row[], strings: SpeechStrings) =>
  rows.map(({ fields }, index) => `${insertValue(strings.itemIterator, index + 1)}: ${readFields(fields, strings)}`);

function readBody(payload: Payload, strings: SpeechStrings): readonly string[] {
  switch (payload.type) {
    case 'text':
      return [payload.text];
    case 'attachment':
      return [strings[`attachment_${payload.attachment.type}`]];
    case 'location': {
      const { title, latitude, longitude } = payload.location;
      return [title ?? '', `${latitude},${longitude}`];
    }
    case 'card': {
      // Adds a place for the number if the text has none: "Card" becomes "Card {0}", and the
      // second of several cards starts with "Card 2: ". A single card gets no number.
      const pattern = strings.card.includes('{0}') ? strings.card : `${strings.card} {0}`;
      return payload.cards.flatMap(({ title, description, actions }, index) => {
        const prefix = payload.cards.length > 1 ? `${insertValue(pattern, index + 1)}: ` : '';
        return [prefix + title, description ?? '', ...labelsOf(actions)];
      });
    }
    case 'table':
      return [payload.paginationInfo?.status ?? '', ...readItems(payload.rows, strings)];
    case 'form':
      return [payload.paginationInfo?.status ?? '', ...readItems(payload.forms, strings)];
    case 'tableForm': {
      const rows = readItems(payload.rows, strings);
      const forms = payload.forms.map(({ fields }) => readFields(fields, strings));
      // Rows and forms belong together by index, so each row is followed by its form.
      return [payload.paginationInfo?.status ?? '', ...rows.flatMap((row, index) => [row, forms[index] ?? ''])];
    }
    default:
      return [];
  }
}

/**
 * `String.fromCodePoint` throws above 0x10ffff, so such a reference stays in the text as it is.
 */
const decode = (code: number, reference: string) => (code <= 0x10ffff ? String.fromCodePoint(code) : reference);

/** Returns the text to read aloud. Empty for an invalid message. */
export function speechTextOf(message: ConversationMessage, strings: SpeechStrings): string {
  if (!isValidMessage(message)) return '';
  const { messagePayload: payload } = message;
  // References are decoded before tags are removed, so a tag written as "&#60;b&#62;" disappears
  // as well.
  return [
    payload.headerText ?? '',
    ...readBody(payload, strings),
    ...labelsOf(payload.actions),
    payload.footerText ?? '',
    ...labelsOf(payload.globalActions),
  ]
    .filter(Boolean)
    .join(separator)
    .replace(/&#(\d+);/g, (reference, digits: string) => decode(Number(digits), reference))
    .replace(/&#x([\da-f]+);/gi, (reference, digits: string) => decode(Number.parseInt(digits, 16), reference))
    .replace(/<[^>]*>/g, '');
}
