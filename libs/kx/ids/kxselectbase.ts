export { FilteringProvider } from '../selects/kxselectbase/filteringProvider.ts';
export { LovDropdown, type LovDropdownOptions } from '../selects/kxselectbase/lovDropdown.ts';
export { AbstractLovBase, type LovBaseOptions } from '../selects/kxselectbase/queryController.ts';
export { SelectBase, type SelectBaseOptions } from '../selects/kxselectbase/selectBase.ts';
export type { ValueItem } from '../selects/kxselectbase/valueItem.ts';
