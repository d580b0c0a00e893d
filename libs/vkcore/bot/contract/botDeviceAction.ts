import { parseStored, pick } from './stored.ts';

/** An action that the phone performs: "CALL", "EMAIL", "SMS" or "CARDSCAN". */
export class BotDeviceAction {
  /** Attributes that can contain the number or address. The first one with a value is used. */
  attributes: readonly string[] | undefined;
  /** Number or address that the user has said. Replaces the one in the record. */
  address: string | undefined;
  /** Text of the message that the user has dictated. */
  text: string | undefined;
  /** Subject of the email. */
  subject: string | undefined;

  constructor(readonly action: string) {}

  static fromJSON(text: string): BotDeviceAction | undefined {
    const stored = parseStored(text, 'Unable to parse bot device action ');
    return (
      stored &&
      Object.assign(
        new BotDeviceAction(String(stored.action)),
        pick(stored, ['attributes', 'address', 'text', 'subject']),
      )
    );
  }
}
