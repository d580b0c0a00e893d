import type { ConverterLike } from '../../locale/converter/converter.ts';
import { Message, type MessageDisplay } from '../../locale/message.ts';
import { ComponentMessaging } from '../../messages/strategies/componentMessaging.ts';
import { ComponentValidity } from '../../messages/strategies/componentValidity.ts';
import type { MessagingContent } from '../../messages/strategies/messagingContent.ts';
import type { AssistedControl } from './assistedControl.ts';
import { CheckedControl } from './checkedControl.ts';
import { getHints, getPendingHints } from './checks.ts';
import {
  copyMessages,
  isComponentMessage,
  type MessageList,
  messagesOfError,
  revealMessages,
  validityOf,
} from './messageLists.ts';
import type { EditableValueOptions, ValidState } from './options.ts';
import type { ValidationContext } from './validationRequest.ts';

type MessageOption = 'messagesHidden' | 'messagesShown' | 'messagesCustom';

/** Keeps what there is to say of a value, and has it shown. */
export abstract class MessagedValue<Options extends EditableValueOptions = EditableValueOptions>
  extends CheckedControl<Options>
  implements AssistedControl
{
  #messaging: ComponentMessaging<AssistedControl> | undefined;
  readonly #validity = new ComponentValidity([]);
  #isValid: boolean | undefined;
  /** Counts the times that hints were asked for, since late ones may belong to validators of before. */
  #hintRun = 0;

  /** Whether no error is known, shown or not. */
  isValid(): boolean {
    this.#isValid ??= Message.isValid([...this._GetMessages('messagesShown'), ...this._GetMessages('messagesHidden')]);
    return this.#isValid;
  }

  /** Tells the user what was held back so far. */
  showMessages(): void {
    const hidden = this._GetMessages('messagesHidden');
    if (hidden.length === 0) return;
    this._setMessagesOption('messagesHidden', []);
    this._AddMessages('messagesShown', revealMessages(hidden));
    this._setValidOption('invalidShown');
  }

  protected _GetMessages(name: MessageOption): MessageList {
    const messages = this.readOption(name);
    return Array.isArray(messages) ? messages : [];
  }

  protected _IsShowingInvalid(): boolean {
    return !Message.isValid(this._GetMessages('messagesShown'));
  }

  protected _GetDerivedValidity(): ValidState {
    return validityOf(this._GetMessages('messagesShown'), this._GetMessages('messagesHidden'));
  }

  /** Without a state, the one that the messages speak of. */
  protected _setValidOption(state: ValidState = this._GetDerivedValidity(), event?: Event | null): void {
    if (state === 'pending' && this._GetDerivedValidity() !== 'valid') return;
    this.writeOption('valid', state, {
      _context: { originalEvent: event ?? undefined, internalSet: true, writeback: true, readOnly: true },
    });
  }

  protected _setMessagesOption(name: MessageOption, messages: MessageList, event?: Event | null): void {
    if (messages.length === 0 && this._GetMessages(name).length === 0) return;
    this.#isValid = undefined;
    this.writeOption(name, messages, {
      changed: true,
      _context: {
        originalEvent: event ?? undefined,
        internalSet: true,
        writeback: true,
        readOnly: name !== 'messagesCustom',
      },
    });
    this._UpdateMessaging(this.#getValidityContent());
  }

  protected _AddMessages(name: MessageOption, messages: MessageList, event?: Event | null): void {
    if (messages.length > 0) this._setMessagesOption(name, [...this._GetMessages(name), ...messages], event);
  }

  /** Adds what errors say of a value. */
  protected _AddErrors(
    errors: readonly unknown[],
    context: ValidationContext,
    { display = 'shown', event }: { display?: MessageDisplay; event?: Event | null | undefined } = {},
  ): void {
    const messages = errors.flatMap((error) => messagesOfError(error, { context, display }));
    this._AddMessages(display === 'shown' ? 'messagesShown' : 'messagesHidden', messages, event);
  }

  protected _clearAllMessages(event?: Event | null): void {
    for (const name of ['messagesHidden', 'messagesShown', 'messagesCustom'] as const) {
      this._setMessagesOption(name, [], event);
    }
  }

  /** Keeps the messages of the page. */
  protected _clearComponentMessages(): void {
    this._setMessagesOption('messagesHidden', []);
    const shown = this._GetMessages('messagesShown');
    const others = shown.filter((message) => !isComponentMessage(message));
    if (others.length < shown.length) this._setMessagesOption('messagesShown', others);
  }

  /** The page has other messages now. */
  protected _AfterSetOptionMessagesCustom(): void {
    const own = this._GetMessages('messagesShown').filter(isComponentMessage);
    this._setMessagesOption('messagesShown', [...own, ...copyMessages(this._GetMessages('messagesCustom'))]);
    this._setValidOption();
  }

  protected _initComponentMessaging(): void {
    this._ClearPlaceholder();
    this.#messaging ??= new ComponentMessaging<AssistedControl>(this);
    this.#messaging.activate(this._GetMessagingLauncherElement(), [this._GetContentElement()], {
      ...this.#getValidityContent(),
      ...this.#getConverterContent(this._GetReadyConverter()),
      ...this._GetTitleContent(),
    });
    // Strategies show messages when they hear of them, not when they begin.
    if (this._GetMessages('messagesShown').length > 0) this._UpdateMessaging(this.#getValidityContent());
  }

  protected _UpdateMessaging(content: MessagingContent): void {
    this.#messaging?.update(content);
  }

  protected _UpdateConverterHint(converter: ConverterLike | null): void {
    this._UpdateMessaging(this.#getConverterContent(converter));
  }

  protected _GetTitleContent(): MessagingContent {
    return { title: this.readText(this.host ? 'help.instruction' : 'title') };
  }

  protected _EndMessaging(): void {
    this.#messaging?.deactivate();
    this.#messaging = undefined;
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    this.#messaging?.setupResources();
  }

  protected override _ReleaseResources(): void {
    this.#messaging?.releaseResources();
    super._ReleaseResources();
  }

  override _NotifyHidden(): void {
    super._NotifyHidden();
    this.#messaging?.close();
  }

  override _NotifyDetached(): void {
    super._NotifyDetached();
    this.#messaging?.close();
  }

  _getValidatorHintsMC(): MessagingContent {
    const { required, synchronous } = this._GetChecks();
    return { validatorHint: getHints(required ? [required, ...synchronous] : synchronous) };
  }

  _initAsyncValidatorMessagingHint(): void {
    this.#hintRun += 1;
    const run = this.#hintRun;
    const { required, synchronous, asynchronous } = this._GetChecks();
    const pending = getPendingHints([...(required ? [required] : []), ...asynchronous, ...synchronous]);
    if (pending.length === 0) return;
    const release = this._AddBusyState(`async validator hint for counter ${run}`);
    const { validatorHint: hints = [] } = this._getValidatorHintsMC();
    const arrived: string[] = [];
    const add = (hint: unknown) => {
      if (run !== this.#hintRun || typeof hint !== 'string') return;
      arrived.push(hint);
      this._UpdateMessaging({ validatorHint: [...hints, ...arrived] });
    };
    void Promise.allSettled(pending.map((hint) => hint.then(add))).then(release);
  }

  protected override _ResetAllValidators(): void {
    super._ResetAllValidators();
    // Nobody wants hints that nobody asked for yet.
    if (this.#hintRun === 0) return;
    this._UpdateMessaging(this._getValidatorHintsMC());
    this._initAsyncValidatorMessagingHint();
  }

  #getValidityContent(): MessagingContent {
    this.#validity.update([...this._GetMessages('messagesShown'), ...this._GetMessages('messagesHidden')]);
    return { validityState: this.#validity };
  }

  #getConverterContent(converter: ConverterLike | null): MessagingContent {
    return { converterHint: converter?.getHint?.() ?? '' };
  }
}
