import type { bot, model } from 'vkcore';
import { isDoNotCallEnabled, isDoNotEmailEnabled, refusesCalls } from '../templates/values/doNotContact.ts';
import { Constants } from '../vocabulary/index.ts';

export interface DeviceTarget {
  /** Phone number or email address. Undefined if the record has none, or the person doesn't want to be contacted. */
  readonly address?: string | undefined;
  readonly isRefused: boolean;
}

/** Finds the phone number or email address for an action: the first of its attributes with a value that may be used. */
export function findTarget(row: model.Row, { action, attributes = [] }: bot.BotDeviceAction): DeviceTarget {
  const values = row.currentValues;
  const isRefused = (address: string) =>
    action === Constants.BOT_ACTION_EMAIL
      ? isDoNotEmailEnabled(values, row)
      : refusesCalls(values) || isDoNotCallEnabled(values, address, row);
  const addresses = attributes.map((name) => String(row.get(name) ?? '').trim()).filter(Boolean);
  const address = addresses.find((each) => !isRefused(each));
  return { address, isRefused: !address && addresses.length > 0 };
}
