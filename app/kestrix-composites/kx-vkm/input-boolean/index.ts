/*
 * Registers the yes/no field as a custom element and loads the checkbox set and the text input,
 * which shows the answer when the field is read-only.
 */
import { Composite } from 'kxs/kxcomposite';
import type { FieldProperties } from '../shared/field/index.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { InputBooleanViewModel } from './viewModel.ts';
import 'kxs/kxcheckboxset';
import 'kxs/kxinputtext';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-boolean': HTMLElement & FieldProperties;
  }
}

Composite.register('kx-vkm-input-boolean', { view, viewModel: InputBooleanViewModel, metadata });
