import type { ViewModelContext } from 'kxs/kxcomposite';
import { translate } from '../../../i18n/translate.ts';
import { raise } from '../shared/elementEvents.ts';
import type { SearchedTextProperties } from './index.ts';

export class SearchedTextViewModel {
  readonly translate = translate;

  constructor(private readonly context: ViewModelContext<SearchedTextProperties>) {}

  readonly endSearch = (): void => raise(this.context.element, 'endSearch', null);
}
