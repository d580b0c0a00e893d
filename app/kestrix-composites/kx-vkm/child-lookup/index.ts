import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type ChildLookupProperties, ChildLookupViewModel } from './viewModel.ts';

import './styles.css';

/** Names of the items in a child collection, one per line. */
export interface ChildLookupElement extends HTMLElement, ChildLookupProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-child-lookup': ChildLookupElement;
  }
}

Composite.register('kx-vkm-child-lookup', { view, viewModel: ChildLookupViewModel, metadata });
