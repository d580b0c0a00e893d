/*
 * Defines the `kx-checkboxset` element and the widget behind it, whose value is the list of the
 * checked choices' values. The base class keeps the inputs and the displayed value, and asks the
 * overrides here how a list relates to a single choice. Importing the module has an effect of its
 * own, since the last line passes both to `defineWidget`.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { anything, list } from '../../elements/property.ts';
import { compareValues } from '../../kernel/equality.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import type { ControlOptionsOf } from '../editableValue/editableValueOptions.ts';
import { fieldMethods } from '../editableValue/editableValueOptions.ts';
import { ChoiceSet, choiceProperties } from './choiceSet.ts';

export const checkboxset = element(
  'kx-checkboxset',
  { ...choiceProperties, value: list(anything()).or([]).writeback() },
  { methods: fieldMethods, events: ['kxAnimateStart', 'kxAnimateEnd'] },
);

export type CheckboxsetOptions = ControlOptionsOf<typeof checkboxset>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-checkboxset': ElementOf<typeof checkboxset, Checkboxset>;
  }
}

/**
 * Turns null into an empty list, because the base class starts with a displayed value of null.
 */
const toList = (displayValue: unknown): readonly unknown[] => (Array.isArray(displayValue) ? displayValue : []);

/** A set of options of which the user can choose any number. A single option is shown as a switch. */
export class Checkboxset extends ChoiceSet<CheckboxsetOptions> {
  static override readonly widgetName: string = 'kxCheckboxset';
  static override readonly defaults: object = checkboxset.defaults;

  override _GetDefaultStyleClass(): string {
    return 'kx-checkboxset';
  }

  protected override _GetInputType(): 'checkbox' {
    return 'checkbox';
  }

  protected override _IsChosen(value: unknown, displayValue: unknown): boolean {
    return toList(displayValue).some((chosen) => compareValues(chosen, value));
  }

  /**
   * Looks only at the list, so `['gone']` counts as chosen even if no choice has that value.
   */
  protected override _IsNothingChosen(displayValue: unknown): boolean {
    return toList(displayValue).length === 0;
  }

  protected override _ToValue(checkedValues: readonly unknown[]): unknown {
    return checkedValues;
  }
}

defineWidget(checkboxset, Checkboxset);
