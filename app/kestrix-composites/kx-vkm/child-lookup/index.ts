import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type ChildLookupProperties, ChildLookupViewModel } from './viewModel.ts';

import './styles.css';

/** The items of a child collection by name, one a line. */
export interface ChildLookupElement extends HTMLElement, ChildLookupProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-child-lookup': ChildLookupElement;
  }
}

Composite.register('kx-vkm-child-lookup', { view, viewModel: ChildLookupViewModel, metadata });
