/*
 * Registers `kx-buttonset-one`, a button set whose value is a single item instead of a list. The
 * overrides give the shared `Buttonset` a radio input type, compare a value with that item, and
 * reduce the list of pressed values to one.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { anything } from '../../elements/property.ts';
import { compareValues } from '../../kernel/equality.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import { Buttonset, buttonsetProperties } from './buttonset.ts';

const buttonsetOne = element(
  'kx-buttonset-one',
  { ...buttonsetProperties, value: anything().writeback() },
  { methods: ['refresh'] },
);

export type ButtonsetOneOptions = OptionsOf<typeof buttonsetOne>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-buttonset-one': ElementOf<typeof buttonsetOne, ButtonsetOne>;
  }
}

/** A set in which only one button can be pressed at a time. */
export class ButtonsetOne extends Buttonset<ButtonsetOneOptions> {
  static override readonly widgetName: string = 'kxButtonsetOne';
  static override readonly defaults: object = buttonsetOne.defaults;

  protected override _GetInputType(): 'radio' {
    return 'radio';
  }

  protected override _IsPressed(value: unknown): boolean {
    return compareValues(value, this.option('value'));
  }

  /**
   * Takes the first entry and ignores the rest: ['a', 'b'] gives 'a'. An empty list gives null, so
   * the value is never undefined.
   */
  protected override _ToValue([pressed = null]: readonly unknown[]): unknown {
    return pressed;
  }
}

defineWidget(buttonsetOne, ButtonsetOne);
