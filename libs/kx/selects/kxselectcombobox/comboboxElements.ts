/*
 * Binds the single-value and the multiple-value combobox to their custom element names. The global
 * declaration gives TypeScript the element types for DOM lookups. The calls at the end run when
 * the module is imported, so importing it is enough to define both widgets.
 */
import type { ElementOf } from '../../elements/element.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import { Combobox } from './combobox.ts';
import { type ComboboxManyOptions, type ComboboxOneOptions, kxComboboxMany, kxComboboxOne } from './comboboxOptions.ts';

declare global {
  interface HTMLElementTagNameMap {
    'kx-combobox-one': ElementOf<typeof kxComboboxOne, ComboboxOneChoice>;
    'kx-combobox-many': ElementOf<typeof kxComboboxMany, ComboboxManyChoice>;
  }
}

export class ComboboxOneChoice extends Combobox<ComboboxOneOptions> {
  static override readonly defaults: object = kxComboboxOne.defaults;
  protected override readonly isMultiple = false;
}

export class ComboboxManyChoice extends Combobox<ComboboxManyOptions> {
  static override readonly defaults: object = kxComboboxMany.defaults;
  protected override readonly isMultiple = true;
}

// Must stay below the classes, which can't be read before their declarations have run.
defineWidget(kxComboboxOne, ComboboxOneChoice);
defineWidget(kxComboboxMany, ComboboxManyChoice);
