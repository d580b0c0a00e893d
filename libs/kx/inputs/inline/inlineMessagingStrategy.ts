/*
 * Shows a control's messages in one live region, at the top of the given container or at the end
 * of the control itself. Each update renders the full list and stores it as the next one to show.
 * In a custom element, a single loop takes the latest list and animates the change of height;
 * other controls get the list at once. An empty list goes the same way, and the region is detached
 * once it has no content.
 */
import { type EffectRequest, startAnimation } from '../../kernel/animation/startAnimation.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import type { MessagingContent } from '../../messages/strategies/messagingContent.ts';
import { MessagingStrategy } from '../../messages/strategies/messagingStrategy.ts';
import { hasContent, renderMessages } from '../../messages/strategies/renderMessages.ts';
import type { AssistedControl } from '../editableValue/assistedControl.ts';
import { addBusyState } from './busyState.ts';
import './inline.css';

type Action = 'open' | 'close';

/** Returns the theme's animation for a change of height. Its values can contain placeholders for the heights. */
function findEffect(action: Action, oldHeight: number, newHeight: number): EffectRequest {
  const animation = ThemeUtils.parseJSONFromFontFamily('kx-messaging-inline-option-defaults')?.animation;
  const effect = isPlainRecord(animation) ? animation[action] : undefined;
  // A theme can also name an effect with a plain string, which is passed on unchanged. Anything
  // else means that there is no effect.
  if (!isPlainRecord(effect)) return typeof effect === 'string' ? effect : undefined;
  // With heights of 20 and 44, "#newHeight" becomes "44px". Values that aren't strings stay as
  // they are.
  const replacePlaceholders = (value: unknown) =>
    typeof value === 'string'
      ? value.replaceAll('#oldHeight', `${oldHeight}px`).replaceAll('#newHeight', `${newHeight}px`)
      : value;
  return Object.fromEntries(Object.entries(effect).map(([name, value]) => [name, replacePlaceholders(value)]));
}

/** Shows messages below the control, and animates the change of height. */
export class InlineMessagingStrategy extends MessagingStrategy<AssistedControl> {
  readonly #root = document.createElement('div');
  /** Messages to show after the running animation. */
  #nextMessages: readonly Node[] | undefined;
  /**
   * True while the loop in #showNextMessages runs, so that a second one is never started beside
   * it.
   */
  #isBusy = false;

  constructor(
    parts: readonly string[],
    /** If undefined, messages are shown in the control itself. */
    private readonly container?: HTMLElement,
  ) {
    super(parts);
    this.#root.className = 'kx-messaging-inline-container';
    this.#root.ariaLive = 'polite';
  }

  override reactivate(parts: readonly string[]): void {
    super.reactivate(parts);
    this.#showMessages();
  }

  override deactivate(): void {
    // If the loop is waiting for its timeout, it then finds nothing to animate and ends.
    this.#nextMessages = undefined;
    this.#remove();
    super.deactivate();
  }

  override shouldUpdate({ validityState }: MessagingContent): boolean {
    return validityState !== undefined;
  }

  override update(): void {
    this.#showMessages();
  }

  #showMessages(): void {
    const control = this.GetComponent();
    if (!control) return;
    const messages = this.ShowMessages() ? renderMessages(this.GetMessages()) : [];
    const parent = this.container ?? control._getRootElement();
    if (messages.length > 0) {
      if (this.#root.parentElement !== parent) {
        // In a shared container, messages go above the required text and the hints.
        if (parent === this.container) parent.prepend(this.#root);
        else parent.append(this.#root);
      }
      this.AddAriaDescribedByForInlineMessaging(this.#root);
      parent.classList.add('kx-has-messages');
    } else if (!this.#root.parentElement) {
      // An empty list matters only while old messages are shown, since these have to be removed.
      return;
    }
    // Stored before the busy check, so that a running loop picks it up. A later list replaces one
    // that is still waiting.
    this.#nextMessages = messages;
    if (!control._IsCustomElement()) {
      this.#write(messages);
      this.#finish();
    } else if (!this.#isBusy) {
      const shown = this.#showNextMessages(control);
      control._NotifyMessagingStrategyQueueAction?.(shown);
    }
  }

  async #showNextMessages(control: AssistedControl): Promise<void> {
    const release = addBusyState(control, 'inline message');
    this.#isBusy = true;
    try {
      // An empty array is truthy too, so the removal of messages also passes through here.
      while (this.#nextMessages) {
        // A new value removes messages and adds others. Waiting combines both into one visible change.
        await new Promise((resolve) => setTimeout(resolve));
        const messages = this.#nextMessages;
        // Cleared before the animation, so that a list that arrives meanwhile leads to another
        // round.
        this.#nextMessages = undefined;
        if (messages) await this.#animateChange(messages, control);
      }
    } finally {
      this.#isBusy = false;
      this.#finish();
      release();
    }
  }

  async #animateChange(messages: readonly Node[], control: AssistedControl): Promise<void> {
    const root = this.#root;
    if (hasContent(root, messages)) return;
    // Copied, because childNodes is live and would change with the next write.
    const oldMessages = [...root.childNodes];
    // Messages can replace other content of the container. Then only the difference in height is animated.
    const container = this.container ?? root;
    const { offsetHeight: containerHeight } = container;
    const { offsetHeight: rootHeight } = root;
    this.#write(messages);
    // Measured by writing the new messages at once. If the container grows by 24px and the
    // messages are then 44px high, they open from 20px to 44px.
    const growth = container.offsetHeight - containerHeight;
    if (growth === 0) return;
    if (growth > 0) {
      const effect = findEffect('open', root.offsetHeight - growth, root.offsetHeight);
      await startAnimation(root, 'inline-open', effect, control);
      return;
    }
    // The old messages are shown during the animation, but screen readers must not announce them again.
    root.ariaLive = 'off';
    this.#write(oldMessages);
    await startAnimation(root, 'inline-close', findEffect('close', rootHeight, rootHeight + growth), control);
    // Switched on again before the new messages are written, so that screen readers can announce
    // those.
    root.ariaLive = 'polite';
    this.#write(messages);
  }

  #write(messages: readonly Node[]): void {
    this.#root.replaceChildren(...messages);
  }

  #finish(): void {
    if (!this.#root.hasChildNodes()) this.#remove();
  }

  #remove(): void {
    // The class has to go first, because the parent is no longer known after the element is
    // detached.
    this.#root.parentElement?.classList.remove('kx-has-messages');
    this.RemoveAriaDescribedByForInlineMessaging(this.#root);
    this.#root.remove();
  }
}
