import type { ViewModelContext } from 'kxs/kxcomposite';
import type { TemplateItem } from '../../../templates/templateItem.ts';
import type { StripTitle } from '../shared/strip/stripTypes.ts';

export interface ChildLookupProperties {
  /** The lines are those of the first list. Only the title comes and goes with later ones. */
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
