import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import type { SlimHeaderProperties } from './props.ts';
import view from './view.html?raw';
import { slimHeaderViewModel } from './viewModel.ts';
import 'kxs/kxinputtext';
import '../../../shell/pageParts.css';
import '../shared/styles.css';
import './styles.css';

export type { HeaderAction, SearchActionDetail, SlimHeaderEvents, SlimHeaderProps } from './props.ts';

/**
 * Title bar of a screen, with its search and its main action. It sticks to the top of its parent, and shrinks if it has
 * the class "slim-header-collapse".
 */
export interface SlimHeaderElement extends HTMLElement, SlimHeaderProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-slim-header': SlimHeaderElement;
  }
}

Composite.register('kx-vkm-slim-header', { view, viewModel: slimHeaderViewModel, metadata });
