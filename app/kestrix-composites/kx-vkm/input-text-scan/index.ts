import { Composite } from 'kxs/kxcomposite';
import { type FieldProperties, wrapInInputFrame } from '../shared/field/index.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { InputTextScanViewModel } from './viewModel.ts';
import 'kxs/kxinputtext';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-text-scan': HTMLElement & FieldProperties;
  }
}

/** Input for a single line of text, which users can also scan from a barcode. */
Composite.register('kx-vkm-input-text-scan', {
  view: wrapInInputFrame(view),
  viewModel: InputTextScanViewModel,
  metadata,
});
