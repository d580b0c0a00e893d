import { Composite } from 'kxs/kxcomposite';
import { type ChoiceProperties, choiceMetadata, inFrame } from '../shared/field/index.ts';
import view from './view.html?raw';
import { InputChoiceListViewModel } from './viewModel.ts';
import './styles.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-input-select-ordered': HTMLElement & ChoiceProperties;
  }
}

Composite.register('kx-vkm-input-select-ordered', {
  view: inFrame(view),
  viewModel: InputChoiceListViewModel,
  metadata: choiceMetadata,
});
