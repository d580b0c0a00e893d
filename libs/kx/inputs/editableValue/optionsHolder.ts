/*
 * Lets value logic read and change its state through a small interface while the options of the
 * control store it. Reads go to the options each time, so nothing is cached here. Writes carry
 * flags that mark them as internal, and a changed message list also notifies the control.
 * `messagesShown` mixes the control's own messages with copies of the page's, and `set` keeps the
 * two groups apart.
 */
import type { ComponentMessage, MessageRecord } from '../../locale/message.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { copyMessages, isComponentMessage, type MessageList } from '../value/messageLists.ts';
import type { ValueHolder, ValueState } from '../value/valueState.ts';
import type { ValidState } from './options.ts';
import type { ValidationRequest } from './validationRequest.ts';

/** Why a control changes: the user's event, and what was asked of it. */
export interface Cause {
  readonly event?: Event | null | undefined;
  readonly request?: ValidationRequest;
}

/** The control whose options hold the state. */
export interface HeldControl {
  readOption(name: string): unknown;
  writeOption(name: string, value: unknown, flags: OptionFlags): unknown;
  getText(): unknown;
  setText(text: unknown): void;
  /** Called on each change of a message list. */
  followMessages(): void;
}

const validStates = ['valid', 'pending', 'invalidHidden', 'invalidShown'] as const satisfies readonly ValidState[];

type MessageOption = 'messagesHidden' | 'messagesShown' | 'messagesCustom';

/** Keeps what a control knows of its value in its options, where pages and bindings find it. */
export class OptionsHolder implements ValueHolder<unknown, unknown, Cause> {
  constructor(private readonly control: HeldControl) {}

  get value(): unknown {
    return this.control.readOption('value');
  }

  get text(): unknown {
    return this.control.getText();
  }

  get valid(): ValidState | null {
    const valid = this.control.readOption('valid');
    // A string outside the four states reads as null.
    return validStates.find((state) => state === valid) ?? null;
  }

  get custom(): MessageList {
    return this.#read('messagesCustom');
  }

  get shown(): readonly ComponentMessage[] {
    return this.#read('messagesShown').filter(isComponentMessage);
  }

  get hidden(): readonly ComponentMessage[] {
    return this.#read('messagesHidden').filter(isComponentMessage);
  }

  /**
   * Changes only what is given. An empty list is still a change and clears its group, while a
   * missing one leaves it alone.
   */
  set(changes: Partial<ValueState<unknown, unknown>>, { event }: Cause = {}): void {
    const { valid, custom, shown, hidden } = changes;
    // Tested by key, so that an empty or undefined text is set as well.
    if ('text' in changes) this.control.setText(changes.text);
    if (valid) this.control.writeOption('valid', valid, ownFlags(event));
    if (hidden) this.#write('messagesHidden', hidden, event);
    if (shown || custom) {
      // Changing one group must keep the other. With own message A and page message P shown, a new
      // `shown` of [B] writes [B, P], while a new `custom` of [Q] writes A and a copy of Q.
      const others = this.#read('messagesShown').filter((message) => !isComponentMessage(message));
      // Those of the page are copies, so that the control never holds records of the page.
      const next = [...(shown ?? this.shown), ...(custom ? copyMessages(custom) : others)];
      this.#write('messagesShown', next, event);
    }
    if (custom) this.#write('messagesCustom', custom, event);
  }

  #read(name: MessageOption): MessageList {
    const messages = this.control.readOption(name);
    return Array.isArray(messages) ? messages : [];
  }

  #write(name: MessageOption, messages: readonly MessageRecord[], event: Event | null | undefined): void {
    const before = this.#read(name);
    // The same records in the same order cause neither a write nor a notification. Records are
    // compared by identity, so an equal copy counts as a change.
    if (before.length === messages.length && before.every((message, index) => message === messages[index])) return;
    this.control.writeOption(name, messages, { changed: true, ...ownFlags(event, name !== 'messagesCustom') });
    this.control.followMessages();
  }
}

/**
 * `messagesCustom` is the one option written here without the read-only mark.
 */
function ownFlags(event: Event | null | undefined, readOnly = true): OptionFlags {
  return { _context: { originalEvent: event ?? undefined, internalSet: true, writeback: true, readOnly } };
}
