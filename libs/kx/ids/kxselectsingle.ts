import './kxeditablevalue.ts';

export type { ValueItem } from '../selects/kxselectbase/valueItem.ts';
export { SelectSingle } from '../selects/kxselectsingle/selectSingle.ts';
export type { SelectSingleOptions } from '../selects/kxselectsingle/selectSingleOptions.ts';
