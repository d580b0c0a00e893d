/*
 * Registers `kx-buttonset-many`, a button set whose value is a list of the pressed values, empty
 * by default and written back. The overrides give the shared `Buttonset` a checkbox for input
 * type, look a value up in that list, and hand over the pressed values as the new value.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { anything, list } from '../../elements/property.ts';
import { compareValues } from '../../kernel/equality.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import { Buttonset, buttonsetProperties } from './buttonset.ts';

const buttonsetMany = element(
  'kx-buttonset-many',
  { ...buttonsetProperties, value: list(anything()).or([]).writeback() },
  { methods: ['refresh'] },
);

export type ButtonsetManyOptions = OptionsOf<typeof buttonsetMany>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-buttonset-many': ElementOf<typeof buttonsetMany, ButtonsetMany>;
  }
}

/** A set in which each button can be pressed and released separately. */
export class ButtonsetMany extends Buttonset<ButtonsetManyOptions> {
  static override readonly widgetName: string = 'kxButtonsetMany';
  static override readonly defaults: object = buttonsetMany.defaults;

  protected override _GetInputType(): 'checkbox' {
    return 'checkbox';
  }

  protected override _IsPressed(value: unknown): boolean {
    // One match is enough. A null or undefined option counts as an empty list, so nothing is
    // pressed then.
    return (this.option('value') ?? []).some((pressed) => compareValues(pressed, value));
  }

  protected override _ToValue(pressed: readonly unknown[]): unknown {
    return pressed;
  }
}

defineWidget(buttonsetMany, ButtonsetMany);
