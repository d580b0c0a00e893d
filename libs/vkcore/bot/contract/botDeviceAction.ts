import { parseStored, pick } from './stored.ts';

/** "CALL", "EMAIL", "SMS" or "CARDSCAN", which the phone does. */
export class BotDeviceAction {
  /** The first of these attributes that the record fills is the number or address. */
  attributes: readonly string[] | undefined;

  constructor(readonly action: string) {}

  static fromJSON(text: string): BotDeviceAction | undefined {
    const stored = parseStored(text, 'Unable to parse bot device action ');
    return stored && Object.assign(new BotDeviceAction(String(stored.action)), pick(stored, ['attributes']));
  }
}
