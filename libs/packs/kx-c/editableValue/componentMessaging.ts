/*
 * Reads and writes three message lists through cells that the creator passes in, so other holders
 * of the cells see each change. The field's own messages are either shown or hidden, and showing
 * the hidden ones moves them to the other list. Each change assigns a new list and leaves the old
 * one unmodified.
 */
import { Message } from 'kxs/kxmessaging';
import type { Cell } from './cell.ts';
import type { MessageList } from './messages.ts';

/** Messages of a field: those set by the application, and those created by the field itself. */
export class ComponentMessaging {
  constructor(
    private readonly customMessages: Cell<MessageList>,
    private readonly shownMessages: Cell<MessageList>,
    private readonly hiddenMessages: Cell<MessageList>,
  ) {}

  get messagesCustom(): MessageList {
    return this.customMessages.value;
  }

  get componentMessages(): MessageList {
    return this.shownMessages.value;
  }

  /** The field's own messages that stay hidden until `showHiddenMessages` is called. */
  get deferredComponentMessages(): MessageList {
    return this.hiddenMessages.value;
  }

  /**
   * The application's messages come first, and hidden ones are left out.
   */
  get visibleMessages(): MessageList {
    return [...this.customMessages.value, ...this.shownMessages.value];
  }

  setMessagesCustom(messages: MessageList): void {
    this.customMessages.value = messages;
  }

  addComponentMessage(...messages: MessageList): void {
    this.shownMessages.value = [...this.shownMessages.value, ...messages];
  }

  /**
   * Leaves the hidden messages as they are.
   */
  setComponentMessages(messages: MessageList): void {
    this.shownMessages.value = messages;
  }

  setDeferredComponentMessages(messages: MessageList): void {
    this.hiddenMessages.value = messages;
  }

  clearAllComponentMessages(): void {
    this.shownMessages.value = [];
    this.hiddenMessages.value = [];
  }

  clearAllMessages(): void {
    this.clearAllComponentMessages();
    this.customMessages.value = [];
  }

  /**
   * Emptying the hidden list keeps a second call from adding the same messages again.
   */
  showHiddenMessages(): void {
    this.addComponentMessage(...this.hiddenMessages.value);
    this.hiddenMessages.value = [];
  }

  hasCustomErrorMessages(): boolean {
    return !Message.isValid(this.customMessages.value);
  }

  hasHiddenMessages(): boolean {
    return this.hiddenMessages.value.length > 0;
  }

  /**
   * The field's own messages count whatever their severity, but the application's only if
   * Message.isValid rejects them.
   */
  hasNoErrorMessages(): boolean {
    return this.shownMessages.value.length === 0 && !this.hasHiddenMessages() && !this.hasCustomErrorMessages();
  }
}
