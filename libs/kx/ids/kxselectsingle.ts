import './kxeditablevalue.ts';

export type { ValueItem } from '../selects/kxselectbase/valueItem.ts';
export type { SelectSingleOptions } from '../selects/kxselectsingle/options.ts';
export { SelectSingle } from '../selects/kxselectsingle/selectSingle.ts';
