import type { MessageRecord } from '../../locale/message.ts';
import { ComponentMessaging } from '../../messages/strategies/componentMessaging.ts';
import { ComponentValidity } from '../../messages/strategies/componentValidity.ts';
import type { MessagingContent } from '../../messages/strategies/messagingContent.ts';
import { getHints, getPendingHints } from '../value/checks.ts';
import type { AssistedControl, FieldControl } from './assistedControl.ts';
import type { ControlValidation } from './controlValidation.ts';

/** Collects the messages, hints and help for a form control's value, and passes them to the messaging. */
export class ControlAssistance {
  #messaging: ComponentMessaging<AssistedControl> | undefined;
  readonly #validity = new ComponentValidity([]);
  /**
   * Number of the latest hint request. Late hints of earlier requests are ignored, since the validators may have
   * changed.
   */
  #latestHintRequest = 0;

  constructor(
    private readonly control: FieldControl,
    private readonly checks: Pick<ControlValidation, 'converter' | 'getAll'>,
  ) {}

  /** Starts the messaging, or restarts it after a change of options that decide how the assistance is shown. */
  start(): void {
    const { control } = this;
    this.#messaging ??= new ComponentMessaging<AssistedControl>(control);
    this.#messaging.activate(control._GetMessagingLauncherElement(), [control._GetContentElement()], {
      ...this.#getValidityContent(),
      ...this.#getConverterContent(),
      ...this.#getTitleContent(),
    });
    // Strategies show messages when they are updated, not when they are activated.
    if (this.#messages.length > 0) this.updateMessages();
  }

  update(content: MessagingContent): void {
    this.#messaging?.update(content);
  }

  updateMessages(): void {
    this.update(this.#getValidityContent());
  }

  updateConverterHint(): void {
    this.update(this.#getConverterContent());
  }

  updateTitle(): void {
    this.update(this.#getTitleContent());
  }

  /** Closes the note window. */
  close(): void {
    this.#messaging?.close();
  }

  setupResources(): void {
    this.#messaging?.setupResources();
  }

  releaseResources(): void {
    this.#messaging?.releaseResources();
  }

  stop(): void {
    this.#messaging?.deactivate();
    this.#messaging = undefined;
  }

  /** Returns the hints that are available immediately. */
  getHints(): MessagingContent {
    const { required, synchronous } = this.checks.getAll();
    return { validatorHint: getHints(required ? [required, ...synchronous] : synchronous) };
  }

  /** Fetches the hints that aren't available yet, and adds each one when it arrives. */
  fetchHints(): void {
    this.#latestHintRequest += 1;
    const hintRequest = this.#latestHintRequest;
    const { required, synchronous, asynchronous } = this.checks.getAll();
    const pending = getPendingHints([...(required ? [required] : []), ...asynchronous, ...synchronous]);
    if (pending.length === 0) return;
    const release = this.control._AddBusyState(`async validator hint for counter ${hintRequest}`);
    const { validatorHint: hints = [] } = this.control._getValidatorHintsMC();
    const arrived: string[] = [];
    const add = (hint: unknown) => {
      if (hintRequest !== this.#latestHintRequest || typeof hint !== 'string') return;
      arrived.push(hint);
      this.update({ validatorHint: [...hints, ...arrived] });
    };
    void Promise.allSettled(pending.map((hint) => hint.then(add))).then(release);
  }

  /** Called when the validators have changed. */
  renewHints(): void {
    // No hints have been requested yet.
    if (this.#latestHintRequest === 0) return;
    this.update(this.control._getValidatorHintsMC());
    this.control._initAsyncValidatorMessagingHint();
  }

  get #messages(): readonly MessageRecord[] {
    const lists = ['messagesShown', 'messagesHidden'].map((name) => this.control.readOption(name));
    return lists.flatMap((messages) => (Array.isArray(messages) ? messages : []));
  }

  #getValidityContent(): MessagingContent {
    this.#validity.update(this.#messages);
    return { validityState: this.#validity };
  }

  #getConverterContent(): MessagingContent {
    return { converterHint: this.control._acceptsTypedText ? (this.checks.converter?.getHint?.() ?? '') : '' };
  }

  #getTitleContent(): MessagingContent {
    return { title: this.control.readText(this.control._IsCustomElement() ? 'help.instruction' : 'title') };
  }
}
