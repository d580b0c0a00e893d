/*
 * Decides what a field with an inside label shows as its placeholder, and when. Activation
 * attaches listeners for focus and placeholder changes, and these, like `update`, lead to one
 * deferred step that picks the text and writes it to the control. Each activation period has its
 * own abort controller, which covers both the listeners and the updates still queued. Ending a
 * period puts the control's own placeholder option back.
 */
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import type { ComponentMessaging } from '../../messages/strategies/componentMessaging.ts';
import type { MessagingContent } from '../../messages/strategies/messagingContent.ts';
import { MessagingStrategy } from '../../messages/strategies/messagingStrategy.ts';
import type { AssistedControl } from '../editableValue/assistedControl.ts';

/** Whether the converter's hint is shown as the placeholder. */
export function showsHintAsPlaceholder(control: AssistedControl): boolean {
  if (control._getResolvedUserAssistance() !== 'displayOptions') return false;
  const displayOptions = control.readOption('displayOptions');
  const modes = isPlainRecord(displayOptions) ? displayOptions.converterHint : undefined;
  // The option can be one mode or a list, and only the first entry of a list counts.
  // `['placeholder', 'x']` gives true, `['x', 'placeholder']` gives false.
  return (Array.isArray(modes) ? modes[0] : modes) === 'placeholder';
}

/**
 * Shows the placeholder of a field with an inside label only while the field has the focus. Without the focus, the
 * label is in the same place.
 */
export class InsideLabelPlaceholderStrategy extends MessagingStrategy<AssistedControl> {
  /**
   * Replaced in each `#begin`, because an aborted controller can't be used again.
   */
  #ended = new AbortController();

  override activate(messaging: ComponentMessaging<AssistedControl>): void {
    super.activate(messaging);
    this.#begin();
  }

  override reactivate(parts: readonly string[]): void {
    super.reactivate(parts);
    // Without this, the listeners from the previous period would stay attached beside the new
    // ones.
    this.#end();
    this.#begin();
  }

  override deactivate(): void {
    // `#end` still needs the component, so it runs before the base class deactivates.
    this.#end();
    super.deactivate();
  }

  override shouldUpdate(content: MessagingContent): boolean {
    return 'converterHint' in content || !!this.GetComponent()?._HasPlaceholderSet();
  }

  override update(): void {
    this.#updateSoon();
  }

  #begin(): void {
    const control = this.GetComponent();
    if (!control) return;
    control._KeepPlaceholder();
    this.#ended = new AbortController();
    const { signal } = this.#ended;
    const update = () => this.#updateSoon();
    const content = control._GetContentElement();
    content.addEventListener('focusin', update, { signal });
    content.addEventListener('focusout', update, { signal });
    control._getRootElement().addEventListener('placeholderChanged', update, { signal });
    this.#updateSoon();
  }

  #end(): void {
    this.#ended.abort();
    const control = this.GetComponent();
    if (!control?._HasPlaceholderSet()) return;
    control._SetPlaceholder(String(control.readOption('placeholder')));
    control._KeepPlaceholder();
  }

  /** Waits a microtask, because the option or the focus has not completely changed yet when the event arrives. */
  #updateSoon(): void {
    // The signal is read now, not in the microtask. An update queued before `#end` is therefore
    // dropped even if `#begin` has already installed a new controller.
    const { signal } = this.#ended;
    queueMicrotask(() => {
      const control = this.GetComponent();
      if (control && !signal.aborted) this.#show(control);
    });
  }

  #show(control: AssistedControl): void {
    const content = control._GetContentElement();
    const hint = showsHintAsPlaceholder(control) ? this.GetConverterHint()[0] : undefined;
    // An empty hint also falls back to the placeholder option.
    const text = hint || String(control.readOption('placeholder') ?? '');
    if (!text) control._SetPlaceholder(null);
    else if (content.contains(document.activeElement)) control._SetPlaceholder(text);
    else if (!this.#hasFocusInPopup(content)) control._SetPlaceholder('');
  }

  /**
   * While the focus is in the popup that the content element owns, `#show` changes nothing, so
   * opening a dropdown doesn't blank the placeholder.
   */
  #hasFocusInPopup(content: HTMLElement): boolean {
    const popup = document.getElementById(content.getAttribute('aria-owns') ?? '');
    return content.hasAttribute('aria-haspopup') && !!popup?.contains(document.activeElement);
  }
}
