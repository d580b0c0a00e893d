import type { bot, model } from 'vkcore';

/** The number or address that a record has for the phone: the first of the action's attributes that is filled. */
export function findTarget(row: model.Row, { attributes = [] }: bot.BotDeviceAction): string | undefined {
  for (const name of attributes) {
    const value = String(row.get(name) ?? '').trim();
    if (value) return value;
  }
  return undefined;
}
