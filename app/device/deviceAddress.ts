export type DeviceActionKind = 'phone' | 'text' | 'email';

export interface DeviceFacts {
  /** Only text messages differ there. */
  readonly isIOS?: boolean;
  /** The mail app that the company has chosen, if it has. */
  readonly mailClient: string;
}

/**
 * The address that has the system call, text or mail. `extra` is a query that is encoded already. Several people to mail are
 * parted by semicolons.
 */
export function deviceAddress(kind: DeviceActionKind, target: string, extra: string, facts: DeviceFacts): string {
  const bare = target.replace(/\s/g, '');
  // A number or an address from a record must not bring a query of its own, such as hidden recipients.
  const to = bare.replace(/[%?&#]/g, encodeURIComponent);
  switch (kind) {
    case 'phone':
      return `tel:${to.split('x', 1)[0]}`;
    case 'text':
      return `${facts.isIOS ? 'sms:/open?addresses=' : 'sms:'}${to}${extra}`;
    case 'email':
      return facts.mailClient === 'outlook'
        ? `ms-outlook://emails/new?to=${encodeURIComponent(bare)}${extra.replace(/^\?/, '&')}`
        : `mailto:${to.replaceAll(';', ',')}${extra}`;
  }
}
