/*
 * Holds the messages of a control that may be shown, and derives validity and the highest severity
 * from them, so a hidden error doesn't make the control invalid.
 */
import { ComponentMessage, Message, type MessageRecord } from '../../locale/message.ts';

/** Validity of a control, for messaging strategies. Messages that the control doesn't show yet are ignored. */
export class ComponentValidity {
  #messages: readonly MessageRecord[] = [];

  constructor(messages: readonly MessageRecord[]) {
    this.update(messages);
  }

  static isInvalid(messages: readonly MessageRecord[]): boolean {
    return !Message.isValid(messages);
  }

  update(messages: readonly MessageRecord[]): void {
    // Visibility is checked once per update, so a message that becomes visible later needs another
    // update.
    this.#messages = messages.filter((message) => !(message instanceof ComponentMessage) || message.canDisplay());
  }

  getMessages(): readonly MessageRecord[] {
    return this.#messages;
  }

  getMaxSeverity(): number {
    return Message.getMaxSeverity(this.#messages);
  }

  isInvalid(): boolean {
    return ComponentValidity.isInvalid(this.#messages);
  }
}
