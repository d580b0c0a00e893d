import { Composite } from 'kxs/kxcomposite';
import { Config } from 'kxs/kxconfig';
import { type ElementOf, element, type PropertiesOf, string } from 'kxs/kxelement';
import { list } from '../../../i18n/list.ts';
import view from './view.html?raw';
import { SearchedTextViewModel } from './viewModel.ts';
import './styles.css';

/** Tells by which text a list is searched where no field shows it, and ends the search. */
export const searchedText = element('kx-vkm-searched-text', { text: string.or('') }, { events: ['endSearch'] });

export type SearchedTextProperties = PropertiesOf<typeof searchedText>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-searched-text': ElementOf<typeof searchedText>;
  }
}

void Config.addStrings({ root: list });
Composite.register(searchedText.tag, { view, viewModel: SearchedTextViewModel, metadata: searchedText.metadata });
