import { Message } from 'kxs/kxmessaging';
import type { Cell } from './cell.ts';
import type { MessageList } from './messages.ts';

/** Messages of a field: those set by the application, and those created by the field itself. */
export class ComponentMessaging {
  constructor(
    private readonly custom: Cell<MessageList>,
    private readonly shown: Cell<MessageList>,
    private readonly hidden: Cell<MessageList>,
  ) {}

  get messagesCustom(): MessageList {
    return this.custom.value;
  }

  get componentMessages(): MessageList {
    return this.shown.value;
  }

  /** The field's own messages that stay hidden until `showHiddenMessages` is called. */
  get deferredComponentMessages(): MessageList {
    return this.hidden.value;
  }

  get visibleMessages(): MessageList {
    return [...this.custom.value, ...this.shown.value];
  }

  setMessagesCustom(messages: MessageList): void {
    this.custom.value = messages;
  }

  addComponentMessage(...messages: MessageList): void {
    this.shown.value = [...this.shown.value, ...messages];
  }

  setComponentMessages(messages: MessageList): void {
    this.shown.value = messages;
  }

  setDeferredComponentMessages(messages: MessageList): void {
    this.hidden.value = messages;
  }

  clearAllComponentMessages(): void {
    this.shown.value = [];
    this.hidden.value = [];
  }

  clearAllMessages(): void {
    this.clearAllComponentMessages();
    this.custom.value = [];
  }

  showHiddenMessages(): void {
    this.addComponentMessage(...this.hidden.value);
    this.hidden.value = [];
  }

  hasCustomErrorMessages(): boolean {
    return !Message.isValid(this.custom.value);
  }

  hasHiddenMessages(): boolean {
    return this.hidden.value.length > 0;
  }

  hasNoErrorMessages(): boolean {
    return this.shown.value.length === 0 && !this.hasHiddenMessages() && !this.hasCustomErrorMessages();
  }
}
