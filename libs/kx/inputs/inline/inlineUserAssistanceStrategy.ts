/*
 * Puts one container below the control and runs separate strategies in it for messages, the
 * required text and help. They exist only while the control is neither disabled nor read-only, and
 * are created anew each time it becomes editable. A change arrives in two steps: shouldUpdate
 * stores the content, then update offers it to each strategy, which decides for itself whether it
 * is affected.
 */
import { getUniqueId } from '../../elements/uniqueId.ts';
import { ListenerGroup } from '../../kernel/dom/listenerGroup.ts';
import type { ComponentMessaging } from '../../messages/strategies/componentMessaging.ts';
import type { MessagingContent } from '../../messages/strategies/messagingContent.ts';
import { MessagingStrategy } from '../../messages/strategies/messagingStrategy.ts';
import type { AssistedControl } from '../editableValue/assistedControl.ts';
import { InlineHelpHintsStrategy } from './inlineHelpHintsStrategy.ts';
import { InlineMessagingStrategy } from './inlineMessagingStrategy.ts';
import { InlineRequiredStrategy } from './inlineRequiredStrategy.ts';
import './inline.css';

/** Shows messages, hints and help below a control while it is editable. */
export class InlineUserAssistanceStrategy extends MessagingStrategy<AssistedControl> {
  readonly #container = document.createElement('div');
  readonly #listeners = new ListenerGroup();
  /**
   * Empty while the assistance is stopped. #start and #startOrStop rely on this to avoid creating
   * a second set.
   */
  #strategies: readonly MessagingStrategy<AssistedControl>[] = [];
  #changedContent: MessagingContent = {};

  override activate(messaging: ComponentMessaging<AssistedControl>): void {
    super.activate(messaging);
    const root = this.GetComponent()?._getRootElement();
    if (root) {
      const startOrStop = () => this.#startOrStop();
      for (const type of ['readonlyChanged', 'disabledChanged']) this.#listeners.add(root, type, startOrStop);
      this.#listeners.add(root, 'userAssistanceDensityChanged', () => this.#updateDensityClass());
    }
    this.#container.className = 'kx-user-assistance-inline-container';
    this.#container.id = getUniqueId();
    this.#updateDensityClass();
    // Attached before the strategies start, because the message animation measures the container,
    // and a detached element has no height.
    root?.append(this.#container);
    this.#start();
  }

  override reactivate(parts: readonly string[]): void {
    super.reactivate(parts);
    const root = this.GetComponent()?._getRootElement();
    // Puts the container back if it is no longer in the control's root element.
    if (this.#container.parentElement !== root) root?.append(this.#container);
    for (const strategy of this.#strategies) strategy.reactivate(parts);
    // Does nothing if strategies are already running. Otherwise it starts them if the control has
    // become editable.
    this.#start();
  }

  override deactivate(): void {
    this.#listeners.end();
    this.#stop();
    this.#container.remove();
    super.deactivate();
  }

  override shouldUpdate(content: MessagingContent): boolean {
    // Remembered even if the result is false, because update() gets no arguments and reads the
    // content from here.
    this.#changedContent = content;
    return this.#isEditable;
  }

  override update(): void {
    for (const strategy of this.#strategies) if (strategy.shouldUpdate(this.#changedContent)) strategy.update();
  }

  get #isEditable(): boolean {
    const control = this.GetComponent();
    return control?.readOption('disabled') !== true && control?.readOption('readOnly') !== true;
  }

  #startOrStop(): void {
    // Either option is enough to stop. If readonly ends while the control is still disabled,
    // nothing starts.
    if (!this.#isEditable) {
      this.#stop();
    } else if (this.#strategies.length === 0) {
      this.#start();
      // Messages may have been set while the control wasn't editable.
      for (const strategy of this.#strategies) strategy.update();
    }
  }

  #updateDensityClass(): void {
    const density = this.GetComponent()?.readOption('userAssistanceDensity');
    // Any other density leaves the container without both classes.
    for (const name of ['efficient', 'reflow']) this.#container.classList.toggle(`kx-${name}`, density === name);
  }

  #start(): void {
    const control = this.GetComponent();
    const { messaging, parts } = this;
    if (!control || !messaging || !this.#isEditable || this.#strategies.length > 0) return;
    const container = this.#container;
    // The order matters: the required text and the help are appended in turn, so on start the help
    // comes last. A required option of null leaves out its strategy, but false doesn't, because
    // the option may still change to true.
    this.#strategies = [
      new InlineMessagingStrategy(parts, container),
      ...(control.readOption('required') === null ? [] : [new InlineRequiredStrategy(parts, container)]),
      new InlineHelpHintsStrategy(parts, container),
    ];
    for (const strategy of this.#strategies) strategy.activate(messaging);
  }

  #stop(): void {
    for (const strategy of this.#strategies) strategy.deactivate();
    this.#strategies = [];
  }
}
