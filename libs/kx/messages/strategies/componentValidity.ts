import { ComponentMessage, Message, type MessageRecord } from '../../locale/message.ts';

/** What strategies know of the validity of a control. Messages that the control still holds back don't count. */
export class ComponentValidity {
  #messages: readonly MessageRecord[] = [];

  constructor(messages: readonly MessageRecord[]) {
    this.update(messages);
  }

  static isInvalid(messages: readonly MessageRecord[]): boolean {
    return !Message.isValid(messages);
  }

  update(messages: readonly MessageRecord[]): void {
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
