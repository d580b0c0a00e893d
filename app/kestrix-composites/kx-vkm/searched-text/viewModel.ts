import type { ViewModelContext } from 'kxs/kxcomposite';
import { say } from '../../../i18n/list.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import type { SearchedTextProperties } from './index.ts';

export class SearchedTextViewModel {
  readonly translate = say;

  constructor(private readonly context: ViewModelContext<SearchedTextProperties>) {}

  readonly endSearch = (): void => emitEvent(this.context.element, 'endSearch', null);
}
