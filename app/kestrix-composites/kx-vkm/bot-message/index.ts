import { Composite } from 'kxs/kxcomposite';
import type { BotMessageProperties } from './contract.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { BotMessageModel } from './viewModel.ts';
import '../card-button-vertical-strip/index.ts';
import '../card-strip/index.ts';
import '../card-vertical-strip/index.ts';
import '../home-card/index.ts';
import '../objective-picker/index.ts';
import '../../../shell/pageParts.css';
import './styles.css';

export type * from './contract.ts';
export type * from './entryTypes.ts';

/** Entry of the chat with the assistant. Emits events for taps, with the records that they refer to. */
export interface BotMessageElement extends HTMLElement, BotMessageProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-bot-message': BotMessageElement;
  }
}

Composite.register('kx-vkm-bot-message', { view, viewModel: BotMessageModel, metadata });
