/*
 * Registers the element that selects multiple rows, joining its view, view model and metadata. The
 * other imports load the controls and styles as side effects.
 */
import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type SelectMultipleProperties, SelectMultipleViewModel } from './viewModel.ts';
import 'kxs/kxcheckboxset';
import 'kxs/kxinputtext';
import '../../input-selector/styles.css';
import './styles.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-c-select-multiple': HTMLElement & SelectMultipleProperties;
  }
}

Composite.register('kx-c-select-multiple', { view, viewModel: SelectMultipleViewModel, metadata });
