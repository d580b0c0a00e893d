import { Composite } from 'kxs/kxcomposite';
import { iconCardMetadata, metadata } from './metadata.ts';
import view from './view.html?raw';
import {
  type InfoCardProperties,
  type InfoIconCardProperties,
  infoColumnCardViewModel,
  infoIconCardViewModel,
  infoRowCardViewModel,
} from './viewModel.ts';
import '../bind-text/index.ts';
import './styles.css';

export type { ItemActionDetail } from '../bind-text/index.ts';
export type { InfoCardAction } from './viewModel.ts';

/** Lists the fields of a record that have a value, and forwards "itemAction". Takes no room if no field has a value. */
export interface InfoCardElement extends HTMLElement, InfoCardProperties {}

/** Info card with icons instead of labels. May end with an action, which emits "infoIconCardAction". */
export interface InfoIconCardElement extends HTMLElement, InfoIconCardProperties {}

declare global {
  interface HTMLElementTagNameMap {
    /** Labels above their values. */
    'kx-vkm-info-column-card': InfoCardElement;
    /** Labels beside their values. */
    'kx-vkm-info-row-card': InfoCardElement;
    'kx-vkm-info-icon-card': InfoIconCardElement;
  }
}

Composite.register('kx-vkm-info-column-card', { view, viewModel: infoColumnCardViewModel, metadata });
Composite.register('kx-vkm-info-row-card', { view, viewModel: infoRowCardViewModel, metadata });
Composite.register('kx-vkm-info-icon-card', { view, viewModel: infoIconCardViewModel, metadata: iconCardMetadata });
