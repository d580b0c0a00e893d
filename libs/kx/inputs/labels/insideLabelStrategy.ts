/*
 * Puts the label into a text field and hands the placeholder to a second strategy, which is
 * created only once there is a placeholder or hint to show. From then on, reactivation, updates
 * and deactivation are passed on to it. The label itself is created and removed by the base class.
 */
import { ListenerGroup } from '../../kernel/dom/listenerGroup.ts';
import type { ComponentMessaging } from '../../messages/strategies/componentMessaging.ts';
import type { MessagingContent } from '../../messages/strategies/messagingContent.ts';
import type { AssistedControl } from '../editableValue/assistedControl.ts';
import { InsideLabelPlaceholderStrategy, showsHintAsPlaceholder } from './insideLabelPlaceholderStrategy.ts';
import { LabelStrategy } from './labelStrategy.ts';

/** Adds the label inside a text field, above the text. */
export class InsideLabelStrategy extends LabelStrategy {
  #placeholder: InsideLabelPlaceholderStrategy | undefined;
  readonly #listeners = new ListenerGroup();

  override activate(messaging: ComponentMessaging<AssistedControl>): void {
    super.activate(messaging);
    const root = this.GetComponent()?._getRootElement();
    // Catches a placeholder that is set after activation. Later events do nothing here, because
    // `#startPlaceholder` returns if the strategy exists.
    if (root) this.#listeners.add(root, 'placeholderChanged', () => this.#startPlaceholder());
    this.#startPlaceholder();
  }

  override reactivate(parts: readonly string[]): void {
    super.reactivate(parts);
    if (this.#placeholder) this.#placeholder.reactivate(parts);
    else this.#startPlaceholder();
  }

  override deactivate(): void {
    this.#listeners.end();
    this.#placeholder?.deactivate();
    this.#placeholder = undefined;
    super.deactivate();
  }

  override shouldUpdate(content: MessagingContent): boolean {
    // The label refreshes through the base class's own event listeners, so only the placeholder
    // can need an update.
    return this.#placeholder?.shouldUpdate(content) ?? false;
  }

  override update(): void {
    this.#placeholder?.update();
  }

  /**
   * Without a container this returns null, and the base class then creates no label.
   */
  protected override _GetLabelParent(control: AssistedControl): HTMLElement | null {
    const container = control._GetFormControlContainer();
    return container && (control._GetContentWrapper() ?? container);
  }

  protected override _GetLabelClass(): string {
    return 'kx-text-field-label-inside';
  }

  #startPlaceholder(): void {
    const control = this.GetComponent();
    if (this.#placeholder || !control || !this.messaging) return;
    if (!control._HasPlaceholderSet() && !showsHintAsPlaceholder(control)) return;
    this.#placeholder = new InsideLabelPlaceholderStrategy(this.parts);
    this.#placeholder.activate(this.messaging);
  }
}
