import { type DeviceActionKind, deviceAddress } from '../../../device/deviceAddress.ts';
import type { say } from '../../../i18n/recordCard.ts';
import type { KeyOf } from '../../../i18n/translate.ts';
import type { IconName } from '../../../icons/names.ts';
import { ACTION_CALL, ACTION_EMAIL, ACTION_MOBILE } from '../../../vocabulary/recordActions.ts';

export interface ContactWay {
  readonly actionType: string;
  readonly kind: DeviceActionKind;
  readonly icon: IconName;
  /** Replaces `icon` for people who don't want to be contacted this way. */
  readonly barredIcon: IconName;
  /** Label of the link. The number or the address is its parameter. */
  readonly textKey: KeyOf<typeof say>;
}

/** Ways to contact a person, by display type. */
export const contactWays = {
  phone: {
    actionType: ACTION_CALL,
    kind: 'phone',
    icon: 'phone',
    barredIcon: 'phone_off',
    textKey: 'accessibility.CARD_CALL',
  },
  mobile: {
    actionType: ACTION_MOBILE,
    kind: 'phone',
    icon: 'cell_phone',
    barredIcon: 'phone_off',
    textKey: 'accessibility.CARD_MOBILE',
  },
  email: {
    actionType: ACTION_EMAIL,
    kind: 'email',
    icon: 'email',
    barredIcon: 'email_off',
    textKey: 'accessibility.CARD_EMAIL',
  },
} as const satisfies Readonly<Record<string, ContactWay>>;

/** Returns the address of a contact link. If the company hasn't chosen a mail app, email links open the phone's own. */
export const toContactLink = ({ kind }: ContactWay, target: unknown, mailClient = ''): string =>
  deviceAddress(kind, String(target ?? ''), '', { mailClient });
