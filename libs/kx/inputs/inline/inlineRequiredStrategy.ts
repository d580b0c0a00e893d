/*
 * Keeps a short text below the control for as long as it is required and has no value. Activation,
 * updates and changes of the required option all lead to one check, which adds the text, fades it
 * out or removes it. The decision is always read afresh from the control, so it can be repeated
 * after an animation. The element field tells whether the text is currently there.
 */
import { getUniqueId } from '../../elements/uniqueId.ts';
import { startAnimation } from '../../kernel/animation/startAnimation.ts';
import { ListenerGroup } from '../../kernel/dom/listenerGroup.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import type { ComponentMessaging } from '../../messages/strategies/componentMessaging.ts';
import type { MessagingContent } from '../../messages/strategies/messagingContent.ts';
import { MessagingStrategy } from '../../messages/strategies/messagingStrategy.ts';
import type { AssistedControl } from '../editableValue/assistedControl.ts';
import { addBusyState } from './busyState.ts';
import { fadeOut } from './fade.ts';

/** Shows below an empty control that a value is required. */
export class InlineRequiredStrategy extends MessagingStrategy<AssistedControl> {
  #element: HTMLElement | undefined;
  readonly #listeners = new ListenerGroup();

  constructor(
    parts: readonly string[],
    private readonly container: HTMLElement,
  ) {
    super(parts);
  }

  override activate(messaging: ComponentMessaging<AssistedControl>): void {
    super.activate(messaging);
    const root = this.GetComponent()?._getRootElement();
    if (root) this.#listeners.add(root, 'requiredChanged', () => this.#showOrRemove());
    this.#showOrRemove();
  }

  override reactivate(parts: readonly string[]): void {
    super.reactivate(parts);
    this.#showOrRemove();
  }

  override deactivate(): void {
    this.#listeners.end();
    // Runs before the base class deactivates, because removing the description still needs the
    // control.
    this.#remove();
    super.deactivate();
  }

  override shouldUpdate(content: MessagingContent): boolean {
    // Only the presence of the key counts. The actual state is read from the control's class,
    // which must be up to date by then.
    return 'hasNoValueToggled' in content;
  }

  override update(): void {
    this.#showOrRemove();
  }

  get #isRequired(): boolean {
    return this.GetComponent()?.readOption('required') === true;
  }

  get #shouldShow(): boolean {
    const isEmpty = this.GetComponent()?._getRootElement().classList.contains('kx-has-no-value') ?? false;
    return this.#isRequired && isEmpty;
  }

  /**
   * Fades the text out only if the user could see a value being filled in. If the control is no
   * longer required, the text goes at once.
   */
  #showOrRemove(): void {
    const control = this.GetComponent();
    if (!control) return;
    if (this.#shouldShow) this.#add(control);
    else if (this.#isRequired) void this.#fadeOut(control);
    else this.#remove();
  }

  #add(control: AssistedControl): void {
    // Also applies during a fade-out: if the value is emptied again, the element is still there
    // and #fadeOut keeps it.
    if (this.#element) return;
    const element = document.createElement('div');
    element.id = getUniqueId();
    element.className = 'kx-required-inline-container';
    element.textContent = Translations.getTranslatedString('kx-kxEditableValue.requiredText');
    this.container.append(element);
    this.#element = element;
    // Where aria-required has no effect, the description tells screen readers that a value is
    // required.
    if (control._AriaRequiredUnsupported()) this.AddDescribedByToElement(control._getRootElement(), element.id);
  }

  async #fadeOut(control: AssistedControl): Promise<void> {
    const element = this.#element;
    if (!element) return;
    const release = addBusyState(control, 'inline required');
    try {
      await startAnimation(element, 'inline-required-close', fadeOut, control);
    } finally {
      // The value may have been removed again during the animation.
      if (!this.#shouldShow) this.#remove();
      release();
    }
  }

  #remove(): void {
    const control = this.GetComponent();
    const element = this.#element;
    if (!element) return;
    if (control?._AriaRequiredUnsupported()) this.RemoveDescribedByFromElement(control._getRootElement(), element.id);
    element.remove();
    // Lets #add create a new element, with a new id, the next time.
    this.#element = undefined;
  }
}
