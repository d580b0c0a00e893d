export type DeviceActionKind = 'phone' | 'text' | 'email';

export interface DeviceFacts {
  /** Only makes a difference for text messages. */
  readonly isIOS?: boolean;
  /** Mail app that the company has chosen. Empty for the phone's default. */
  readonly mailClient: string;
}

/** Codes of countries whose numbers keep their leading zero in calls from abroad. */
const codesBeforeZero = '39|225|229|242|378';
const countryCode = '1|7|2[07]|3[0-469]|4[013-9]|5[1-8]|6[0-6]|8[1246]|9[0-58]|\\d{3}';
const trunkZero = new RegExp(`^(\\s*(?:\\+|00)\\s*(?!${codesBeforeZero})(?:${countryCode})[\\s()./–-]*?)(?:\\(0\\)|0)`);

/**
 * Removes the zero of domestic calls from an international number, such as "+353 (0)61 555" or "+353 061 555". In a few
 * countries, callers from abroad dial it, too.
 */
export const withoutTrunkZero = (number: string): string => number.replace(trunkZero, '$1');

/** An extension such as "x12" or "DW 7", or any other text after a complete number, such as "#12" or "or 555 0143". */
const extension = /(?:e?x|dw).*|(?<=(?:\d\D*){7})[\p{L}#].*/iu;

/** A label that was pasted together with the number, as in "Tel. 068 55 256" or "M: +353 87 555 0142". */
const label = /^[\p{L}\s.:]+(?=[^\p{L}]*\p{N})/u;

/**
 * Returns the number without its label and its extension, and without dashes and other signs that phones can't dial.
 * Keeps commas, which pause or separate several numbers.
 */
const toDialed = (numbers: string) =>
  numbers
    .replace(label, '')
    .split(',')
    .map((number) => withoutTrunkZero(number.replace(extension, '')).replace(/[^\p{L}\p{N}+*#]/gu, ''))
    .join(',')
    .replace(/,+$/, '')
    .replaceAll('#', '%23');

/**
 * Returns the URL that makes the phone start a call, a text message or an email. `extra` is an encoded query. Email
 * recipients are separated by semicolons.
 */
export function deviceAddress(kind: DeviceActionKind, target: string, extra: string, facts: DeviceFacts): string {
  const withoutSpaces = target.replace(/\s/g, '');
  switch (kind) {
    case 'phone':
      return `tel:${toDialed(target)}`;
    case 'text':
      return `${facts.isIOS ? 'sms:/open?addresses=' : 'sms:'}${toDialed(target)}${extra}`;
    case 'email':
      return facts.mailClient === 'outlook'
        ? `ms-outlook://emails/new?to=${encodeURIComponent(withoutSpaces)}${extra.replace(/^\?/, '&')}`
        : // An address from a record must not add a query, for example with hidden recipients.
          `mailto:${withoutSpaces.replace(/[%?&#]/g, encodeURIComponent).replaceAll(';', ',')}${extra}`;
  }
}
