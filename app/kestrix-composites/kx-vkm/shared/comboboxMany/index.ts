/*
 * Registers the kx-combobox-many element with its view, view model and metadata, and gives DOM
 * lookups by tag name its property types.
 */
import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type ComboboxManyProperties, ComboboxManyViewModel } from './viewModel.ts';
import './styles.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-combobox-many': HTMLElement & ComboboxManyProperties;
  }
}

Composite.register('kx-combobox-many', { view, viewModel: ComboboxManyViewModel, metadata });
