import type { IconName } from '../../../icons/names.ts';
import { ACTION_CALL, ACTION_EMAIL, ACTION_MOBILE } from '../../../vocabulary/recordActions.ts';

export interface ContactWay {
  readonly actionType: string;
  readonly scheme: string;
  readonly icon: IconName;
  /** For a person who does not want to be reached this way. */
  readonly barredIcon: IconName;
  /** Names the link; takes the number or the address. */
  readonly textKey: string;
}

/** How a person is reached, by display type. */
export const contactWays = {
  phone: {
    actionType: ACTION_CALL,
    scheme: 'tel:',
    icon: 'phone',
    barredIcon: 'phone_off',
    textKey: 'accessibility.CARD_CALL',
  },
  mobile: {
    actionType: ACTION_MOBILE,
    scheme: 'tel:',
    icon: 'cell_phone',
    barredIcon: 'phone_off',
    textKey: 'accessibility.CARD_MOBILE',
  },
  email: {
    actionType: ACTION_EMAIL,
    scheme: 'mailto:',
    icon: 'email',
    barredIcon: 'email_off',
    textKey: 'accessibility.CARD_EMAIL',
  },
} as const satisfies Readonly<Record<string, ContactWay>>;
