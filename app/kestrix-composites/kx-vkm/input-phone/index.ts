/*
 * Registers the phone input as a custom element, with its view in the shared input frame.
 * Importing the module is enough, and the global declaration gives the tag its properties.
 */
import { Composite } from 'kxs/kxcomposite';
import { wrapInInputFrame } from '../shared/field/index.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type InputPhoneProperties, InputPhoneViewModel } from './viewModel.ts';
import 'kxs/kxinputtext';
import '../../../shell/pageParts.css';
import './styles.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-phone': HTMLElement & InputPhoneProperties;
  }
}

Composite.register('kx-vkm-input-phone', { view: wrapInInputFrame(view), viewModel: InputPhoneViewModel, metadata });
