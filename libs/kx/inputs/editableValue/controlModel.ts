/*
 * Connects a value model to its form control. The model parses, formats and checks through
 * callbacks that mostly call the control's hooks, and keeps its state in the control's options
 * through an adapter. That adapter has no setter for the value itself: an accepted value leaves
 * through `accept`. When a write changes a list of messages, the adapter also tells the assistance
 * to show the new state.
 */
import type { ComponentMessage, MessageRecord } from '../../locale/message.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { copyMessages, isComponentMessage, type MessageList, messagesOfError } from '../value/messageLists.ts';
import { type Cause, type ValueHolder, ValueModel, type ValueState } from '../value/valueModel.ts';
import type { FieldControl } from './assistedControl.ts';
import type { ControlAssistance } from './controlAssistance.ts';
import type { ControlValidation } from './controlValidation.ts';
import type { ValidState } from './editableValueOptions.ts';
import { VALIDATION_CONTEXT } from './validationRequest.ts';

/** Creates the value model of a form control. The model stores its state in the control's options. */
export function createModel(
  control: FieldControl,
  checks: Pick<ControlValidation, 'getAll'>,
  assistance: Pick<ControlAssistance, 'updateMessages'>,
  accept: (value: unknown, cause: Cause) => void,
): ValueModel {
  return new ValueModel(
    {
      // The last argument makes the control mark the value as pending before its converter parses
      // the text.
      parse: (text, cause) => control._parseValue(text, cause.event, true),
      format: (value) => control._FormatValue(value),
      getRequired: () =>
        control._IsRequired() ? withTrimmedValue(control._getImplicitRequiredValidator()) : undefined,
      getChecks: () => checks.getAll(),
      canChange: () => control._CanSetValue(),
      messagesOf: (error, display, cause) => {
        // Without a cause, a request or a context in it, the error counts as the result of a user
        // action.
        const { validationContext: context = VALIDATION_CONTEXT.USER_ACTION } = cause?.request ?? {};
        return messagesOfError(error, { context, display });
      },
      accept,
      addBusyState: (run) => {
        const text = control._GetTextForLog(control._GetDisplayValue());
        return control._AddBusyState(`async validators for displayValue ${text}_${run}`);
      },
    },
    new OptionsState(control, assistance),
  );
}

/** Makes a text that is only whitespace count as missing. All other validators get the text as it was typed. */
function withTrimmedValue(required: ValidatorLike): ValidatorLike {
  return { validate: (value) => required.validate(typeof value === 'string' ? value.trim() : value) };
}

const validStates = ['valid', 'pending', 'invalidHidden', 'invalidShown'] as const satisfies readonly ValidState[];

type MessageOption = 'messagesHidden' | 'messagesShown' | 'messagesCustom';

/** Stores the state of a control's value in its options, where applications and bindings can read it. */
class OptionsState implements ValueHolder {
  constructor(
    private readonly control: FieldControl,
    private readonly assistance: Pick<ControlAssistance, 'updateMessages'>,
  ) {}

  get value(): unknown {
    return this.control.readOption('value');
  }

  get text(): unknown {
    return this.control._GetDisplayValue();
  }

  get valid(): ValidState | null {
    const valid = this.control.readOption('valid');
    // An option that holds anything but one of the four states reads as null.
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
   * Writes only the parts that `changes` contains and leaves the other options alone.
   */
  set(changes: Partial<Omit<ValueState, 'value'>>, { event }: Cause = {}): void {
    const { valid, custom, shown, hidden } = changes;
    // Tests for the key and not for a truthy value, so that an empty text or null can also be
    // displayed.
    if ('text' in changes) {
      this.control._SetDisplayValue(changes.text);
      // Reads the text back, so that `rawValue` matches what the control reports after the change.
      this.control._SetRawValue(this.control._GetDisplayValue());
    }
    if (valid) this.control.writeOption('valid', valid, internalFlags(event));
    if (hidden) this.#write('messagesHidden', hidden, event);
    if (shown || custom) {
      // `messagesShown` mixes the model's messages with the application's, so replacing one kind
      // must keep the other. With [a, x] stored, where only a is a component message, `shown: [b]`
      // gives [b, x] and `custom: [y]` gives [a, copy of y].
      const others = this.#read('messagesShown').filter((message) => !isComponentMessage(message));
      // Copies the application's messages, so that the control never holds objects of the application.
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
    // Compares by identity and order. The same objects in the same order cause neither a write nor
    // an update of the messaging, while an equal message in a new object counts as a change.
    if (before.length === messages.length && before.every((message, index) => message === messages[index])) return;
    this.control.writeOption(name, messages, { changed: true, ...internalFlags(event, name !== 'messagesCustom') });
    this.assistance.updateMessages();
  }
}

/**
 * Marks a write as the control's own. Only `messagesCustom` is written with `readOnly` false;
 * applications may set that option too, whereas the control rejects their writes to
 * `messagesShown` and `messagesHidden`.
 */
function internalFlags(event: Event | null | undefined, readOnly = true): OptionFlags {
  return { _context: { originalEvent: event ?? undefined, internalSet: true, writeback: true, readOnly } };
}
