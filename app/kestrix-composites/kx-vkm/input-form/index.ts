import { Composite } from 'kxs/kxcomposite';
import type { InputFormProperties } from './formTypes.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { InputFormViewModel } from './viewModel.ts';
import '../input-address/index.ts';
import '../input-avatar/index.ts';
import '../input-boolean/index.ts';
import '../input-card-button-strip/index.ts';
import '../input-date/index.ts';
import '../input-date-time/index.ts';
import '../input-email-combobox-many/index.ts';
import '../input-number/index.ts';
import '../input-percent/index.ts';
import '../input-phone/index.ts';
import '../input-select-many/index.ts';
import '../input-select-one/index.ts';
import '../input-select-ordered/index.ts';
import '../input-selector/index.ts';
import '../input-text/index.ts';
import '../input-text-area/index.ts';
import '../input-text-scan/index.ts';
import '../input-text-select/index.ts';
import './styles.css';

export type { PictureDetail } from '../input-avatar/index.ts';
export type * from './formTypes.ts';

/** Its events don't bubble, so the host must listen on the form itself. */
export interface InputFormElement extends HTMLElement, InputFormProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-form': InputFormElement;
  }
}

Composite.register('kx-vkm-input-form', { view, viewModel: InputFormViewModel, metadata });
