export type DeviceActionKind = 'phone' | 'text' | 'email';

export interface DeviceFacts {
  /** Only makes a difference for text messages. */
  readonly isIOS?: boolean;
  /** Mail app that the company has chosen. Empty for the phone's default. */
  readonly mailClient: string;
}

/**
 * Returns the number without its extension, which follows "x", "ext" or "DW", without the zero in "+353 (0)61 555", and
 * without dashes and other signs that phones can't dial. Keeps commas, which pause or separate several numbers.
 */
const toDialed = (number: string) =>
  number
    .replace(/(?:e?x|dw).*/i, '')
    .replace(/^(\s*\+[^(]*)\(0\)/, '$1')
    .replace(/[^\p{L}\p{N}+*#,]/gu, '')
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
