/*
 * Makes a custom element stand in for the control inside it. Calls to focus and blur go to the
 * bridge's `focusElement`, and questions about moved attributes go to its `getMovedAttribute`. The
 * bridge is looked up on each call; without one, the element acts on itself and attributes count
 * as not moved.
 */
import { BridgedElement } from '../../elements/bridgedElement.ts';
import { ElementState } from '../../elements/elementState.ts';
import { getElementBridge } from '../../elements/registry.ts';
import { WidgetBridge } from './widgetBridge.ts';

function bridgeOf(element: HTMLElement): WidgetBridge | undefined {
  const bridge = getElementBridge(element);
  return bridge instanceof WidgetBridge ? bridge : undefined;
}

/** An element that passes the focus to the widget behind it. */
export class WidgetElement extends BridgedElement {
  override focus(options?: FocusOptions): void {
    const target = bridgeOf(this)?.focusElement ?? this;
    // Calling `target.focus` on this same element would end up here again and recurse without end.
    if (target === this) super.focus(options);
    else target.focus(options);
  }

  override blur(): void {
    const target = bridgeOf(this)?.focusElement ?? this;
    if (target === this) super.blur();
    else target.blur();
  }
}

/** Finds attributes that were moved to the inner element, such as "aria-label". */
export class WidgetElementState extends ElementState {
  override IsTransferAttribute(attribute: string): boolean {
    // The empty string stands for "not moved", so a moved attribute with an empty value also gives
    // false.
    return this.GetDescriptiveTransferAttributeValue(attribute) !== '';
  }

  override GetDescriptiveTransferAttributeValue(attribute: string): string {
    return bridgeOf(this.Element)?.getMovedAttribute(attribute) ?? '';
  }
}
