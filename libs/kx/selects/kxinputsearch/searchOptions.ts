import { element } from '../../elements/element.ts';
import { anything, string } from '../../elements/property.ts';
import type { DataProvider } from '../../providers/contract.ts';
import type { PropsOf } from '../../vdom/defineComponent.ts';
import type { ItemText } from '../listbox/itemText.ts';

export const kxInputSearch = element(
  'kx-input-search',
  {
    /** Last submitted search text. Set when the user presses Enter or chooses a suggestion. */
    value: string.writeback(),
    placeholder: string,
    /** Rows to suggest if they match the typed text. Without them, this is a plain field. */
    suggestions: anything<DataProvider>(),
    suggestionItemText: anything<ItemText>().or('label'),
  },
  {
    events: ['kxValueAction'],
    methods: ['focus', 'blur', '_testChangeValueByKey'],
    slots: { suggestionItemTemplate: { data: { data: {}, key: {}, metadata: {}, index: {}, searchText: {} } } },
    extension: { _OBSERVED_GLOBAL_PROPS: ['aria-label', 'id'] },
  },
);

export interface InputSearchProps extends PropsOf<typeof kxInputSearch> {
  readonly id?: string;
  readonly 'aria-label'?: string;
}
