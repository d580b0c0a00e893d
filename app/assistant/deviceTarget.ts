import type { bot, model } from 'vkcore';

/**
 * Returns the record's phone number or address for an action: the first of the action's attributes that has a value.
 */
export function findTarget(row: model.Row, { attributes = [] }: bot.BotDeviceAction): string | undefined {
  for (const name of attributes) {
    const value = String(row.get(name) ?? '').trim();
    if (value) return value;
  }
  return undefined;
}
