export type { ItemContext, ItemText } from './itemContext.ts';
export { SelectMultiple } from './selectMultiple.tsx';
export { SelectMultipleArrowIcon } from './selectMultipleArrowIcon.tsx';
export { SelectMultipleCountChip } from './selectMultipleCountChip.tsx';
export { SelectMultipleDropdown } from './selectMultipleDropdown.tsx';
export { SelectMultipleDropdownList } from './selectMultipleDropdownList.tsx';
export type { SelectMultipleHandle, SelectMultipleProps } from './useSelectMultiple.ts';
