import { Composite } from 'kxs/kxcomposite';
import { type ElementOf, element, type PropertiesOf, string } from 'kxs/kxelement';
import view from './view.html?raw';
import { SearchedTextViewModel } from './viewModel.ts';
import './styles.css';

/** Shows the searched text where no search field does, and lets users end the search. */
export const searchedText = element('kx-vkm-searched-text', { text: string.or('') }, { events: ['endSearch'] });

export type SearchedTextProperties = PropertiesOf<typeof searchedText>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-searched-text': ElementOf<typeof searchedText>;
  }
}

Composite.register(searchedText.tag, { view, viewModel: SearchedTextViewModel, metadata: searchedText.metadata });
