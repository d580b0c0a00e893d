/*
 * Defines the `kx-radioset` element and its widget, a choice set whose value is the value of the
 * one chosen option. The overrides supply what is special about radio buttons to `ChoiceSet`: the
 * input type, the comparison with the displayed value and the step from checked values to a single
 * value. The same comparison also finds an input by its sub-id.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { anything } from '../../elements/property.ts';
import { compareValues } from '../../kernel/equality.ts';
import type { SubIdLocator } from '../../widget/baseComponent.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import { type ControlOptionsOf, fieldMethods } from '../editableValue/editableValueOptions.ts';
import { ChoiceSet, choiceProperties } from './choiceSet.ts';

export const radioset = element(
  'kx-radioset',
  { ...choiceProperties, value: anything().writeback() },
  { methods: fieldMethods, events: ['kxAnimateStart', 'kxAnimateEnd'] },
);

export type RadiosetOptions = ControlOptionsOf<typeof radioset>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-radioset': ElementOf<typeof radioset, Radioset>;
  }
}

/** A set of options of which the user can choose one. */
export class Radioset extends ChoiceSet<RadiosetOptions> {
  static override readonly widgetName: string = 'kxRadioset';
  static override readonly defaults: object = radioset.defaults;

  override _GetDefaultStyleClass(): string {
    return 'kx-radioset';
  }

  override getNodeBySubId(locator: { readonly subId: 'kx-radioset-inputs' }): readonly HTMLInputElement[];
  override getNodeBySubId(locator: SubIdLocator | null): Node | null;
  override getNodeBySubId(locator: SubIdLocator | null): Node | readonly Node[] | null {
    // This sub-id gives a list instead of one node, hence the separate overload above.
    if (locator?.subId === 'kx-radioset-inputs') return this._choices.map(({ input }) => input);
    if (locator?.subId !== 'kx-radioset-radio') return super.getNodeBySubId(locator);
    return this._choices.find(({ value }) => compareValues(value, locator.value))?.input ?? null;
  }

  protected override _GetInputType(): 'radio' {
    return 'radio';
  }

  protected override _IsChosen(value: unknown, displayValue: unknown): boolean {
    return compareValues(value, displayValue);
  }

  protected override _IsNothingChosen(displayValue: unknown): boolean {
    return !displayValue;
  }

  protected override _ToValue([checkedValue = null]: readonly unknown[]): unknown {
    // Takes the first checked value. An empty list becomes null through the default, so `[]` gives
    // null and `['a']` gives `'a'`.
    return checkedValue;
  }
}

defineWidget(radioset, Radioset);
