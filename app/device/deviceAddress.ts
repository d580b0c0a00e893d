export type DeviceActionKind = 'phone' | 'text' | 'email';

export interface DeviceFacts {
  /** Only makes a difference for text messages. */
  readonly isIOS?: boolean;
  /** Mail app that the company has chosen. Empty for the phone's default. */
  readonly mailClient: string;
}

/**
 * Returns the URL that makes the phone start a call, a text message or an email. `extra` is an encoded query. Email
 * recipients are separated by semicolons.
 */
export function deviceAddress(kind: DeviceActionKind, target: string, extra: string, facts: DeviceFacts): string {
  const withoutSpaces = target.replace(/\s/g, '');
  // A phone number or address from a record must not add a query, for example with hidden recipients.
  const to = withoutSpaces.replace(/[%?&#]/g, encodeURIComponent);
  switch (kind) {
    case 'phone':
      // Without the extension, which follows "x" or "ext", and without the zero in "+353 (0)61 555".
      return `tel:${to.replace(/e?x.*/i, '').replace(/^(\+\d+)\(0\)/, '$1')}`;
    case 'text':
      return `${facts.isIOS ? 'sms:/open?addresses=' : 'sms:'}${to}${extra}`;
    case 'email':
      return facts.mailClient === 'outlook'
        ? `ms-outlook://emails/new?to=${encodeURIComponent(withoutSpaces)}${extra.replace(/^\?/, '&')}`
        : `mailto:${to.replaceAll(';', ',')}${extra}`;
  }
}
