/*
 * Registers the address card, tying its view, view model and metadata to one tag, and loads its
 * styles.
 */
import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { AddressCardViewModel, type FormattedAddressProperties } from './viewModel.ts';
import '../shared/styles.css';
import './styles.css';

/** An address that opens the phone's map. */
export interface FormattedAddressElement extends HTMLElement, FormattedAddressProperties {}

/**
 * Gives `querySelector` and `createElement` the right type for this tag.
 */
declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-formatted-address': FormattedAddressElement;
  }
}

Composite.register('kx-vkm-formatted-address', { view, viewModel: AddressCardViewModel, metadata });
