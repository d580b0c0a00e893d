/*
 * Gathers what can be said of a value, such as messages, hints and a title, and hands it as
 * partial content to one `ComponentMessaging`. Starting the messaging sends the validity, the
 * converter hint and the title together; later changes send only the part concerned. Validator
 * hints go separately, because some arrive as promises. Updates before the start or after the end
 * are dropped without an error.
 */
import type { ConverterLike } from '../../locale/converter/converter.ts';
import type { MessageRecord } from '../../locale/message.ts';
import { ComponentMessaging } from '../../messages/strategies/componentMessaging.ts';
import { ComponentValidity } from '../../messages/strategies/componentValidity.ts';
import type { MessagingContent } from '../../messages/strategies/messagingContent.ts';
import { getHints, getPendingHints } from '../value/checks.ts';
import type { AssistedControl } from './assistedControl.ts';
import { CheckedControl } from './checkedControl.ts';
import type { EditableValueOptions } from './options.ts';

/** Has shown what there is to say of a value. */
export abstract class MessagedValue<Options extends EditableValueOptions = EditableValueOptions>
  extends CheckedControl<Options>
  implements AssistedControl
{
  #messaging: ComponentMessaging<AssistedControl> | undefined;
  /**
   * One object for the control's whole life. It is refilled from the options before it is handed
   * out.
   */
  readonly #validity = new ComponentValidity([]);
  /** Counts the times that hints were asked for, since late ones may belong to validators of before. */
  #hintRun = 0;

  /**
   * May run again: an existing messaging is kept and activated anew, and only `_EndMessaging`
   * makes the next call create another.
   */
  protected _initComponentMessaging(): void {
    this._ClearPlaceholder();
    this.#messaging ??= new ComponentMessaging<AssistedControl>(this);
    this.#messaging.activate(this._GetMessagingLauncherElement(), [this._GetContentElement()], {
      ...this.#getValidityContent(),
      ...this.#getConverterContent(this._GetReadyConverter()),
      ...this._GetTitleContent(),
    });
    // Strategies show messages when they hear of them, not when they begin.
    if (this.#messages.length > 0) this._FollowMessages();
  }

  protected _UpdateMessaging(content: MessagingContent): void {
    this.#messaging?.update(content);
  }

  protected _FollowMessages(): void {
    this._UpdateMessaging(this.#getValidityContent());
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

  /**
   * Runs in the reverse order of `_SetupResources`: the messaging lets go before the base class
   * does.
   */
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

  /** Only where the user types does it matter how a value is written. */
  protected get _isTyped(): boolean {
    return true;
  }

  /**
   * Gives only the hints that are there at once, with that of the required check first.
   */
  _getValidatorHintsMC(): MessagingContent {
    const { required, synchronous } = this._GetChecks();
    return { validatorHint: getHints(required ? [required, ...synchronous] : synchronous) };
  }

  /**
   * Adds late hints to those known at once, in the order they arrive. A new call outdates the one
   * before: if run 1 still waits when run 2 starts, hints of run 1 are ignored from then on. This
   * holds even when run 2 has nothing pending, since the counter grows before that test.
   */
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
      // Sends the whole list each time, not just the new hint.
      this._UpdateMessaging({ validatorHint: [...hints, ...arrived] });
    };
    // Waits for failures too, so one rejected hint neither holds back the others nor leaves the
    // control busy. Outdated runs also release their own busy state here.
    void Promise.allSettled(pending.map((hint) => hint.then(add))).then(release);
  }

  protected override _ResetAllValidators(): void {
    super._ResetAllValidators();
    // Nobody wants hints that nobody asked for yet.
    if (this.#hintRun === 0) return;
    this._UpdateMessaging(this._getValidatorHintsMC());
    this._initAsyncValidatorMessagingHint();
  }

  /**
   * Shown messages come before hidden ones. An option that holds no array counts as empty.
   */
  get #messages(): readonly MessageRecord[] {
    const lists = ['messagesShown', 'messagesHidden'].map((name) => this.readOption(name));
    return lists.flatMap((messages) => (Array.isArray(messages) ? messages : []));
  }

  #getValidityContent(): MessagingContent {
    this.#validity.update(this.#messages);
    return { validityState: this.#validity };
  }

  #getConverterContent(converter: ConverterLike | null): MessagingContent {
    // A control that isn't typed in sends an empty hint, as does a converter without one.
    return { converterHint: this._isTyped ? (converter?.getHint?.() ?? '') : '' };
  }
}
