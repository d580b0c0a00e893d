/*
 * Registers the photo field as a custom element from its view, view model and metadata, and
 * declares the tag so that typed DOM lookups know its properties.
 */
import { Composite } from 'kxs/kxcomposite';
import type { FieldProperties } from '../shared/field/index.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { InputAvatarViewModel } from './viewModel.ts';
import './styles.css';

export type { PictureDetail } from './viewModel.ts';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-avatar': HTMLElement & FieldProperties;
  }
}

Composite.register('kx-vkm-input-avatar', { view, viewModel: InputAvatarViewModel, metadata });
