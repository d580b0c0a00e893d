/*
 * Registers one element for choosing a single option and one for choosing several, both thin
 * variants of the same base class that differ in their defaults and in `isMultiple`. The global
 * tag name map gives DOM lookups such as `querySelector` the matching types.
 */
import type { ElementOf } from '../../elements/element.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import { kxSelectMany, kxSelectOne, type SelectManyOptions, type SelectOneOptions } from './comboboxOptions.ts';
import { Select } from './select.ts';

declare global {
  interface HTMLElementTagNameMap {
    'kx-select-one': ElementOf<typeof kxSelectOne, SelectOneChoice>;
    'kx-select-many': ElementOf<typeof kxSelectMany, SelectManyChoice>;
  }
}

export class SelectOneChoice extends Select<SelectOneOptions> {
  static override readonly defaults: object = kxSelectOne.defaults;
  protected override readonly isMultiple = false;
}

export class SelectManyChoice extends Select<SelectManyOptions> {
  static override readonly defaults: object = kxSelectMany.defaults;
  protected override readonly isMultiple = true;
}

defineWidget(kxSelectOne, SelectOneChoice);
defineWidget(kxSelectMany, SelectManyChoice);
