import type { ViewModelContext } from 'kxs/kxcomposite';
import type { TemplateItem } from '../../../templates/templateItem.ts';
import type { StripTitle } from '../shared/strip/stripTypes.ts';

export interface ChildLookupProperties {
  /** The names come from the first list. Later lists only show or hide the title. */
  items?: readonly TemplateItem[] | undefined;
  stripTitle?: StripTitle | undefined;
}

export class ChildLookupViewModel {
  readonly rows: readonly TemplateItem[];

  constructor({ element, properties }: ViewModelContext<ChildLookupProperties>) {
    this.rows = [...(properties.items ?? [])];
    element.classList.add('kx-vkm-component');
  }
}
