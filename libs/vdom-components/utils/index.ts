export { beforeVNode } from './beforeVNode.ts';
export { classNames } from './classNames.ts';
export { coerceArray } from './coerceArray.ts';
export { FocusRing } from './focusRing.ts';
export { type CountBy, calcLength, filter } from './lengthFilter.ts';
export { mergeProps } from './mergeProps.ts';
export { splitByMatch } from './splitByMatch.ts';
export { hashCode, isEmpty, isEmptyOrUndefined, isString, trim } from './strings.ts';
export type { ValueUpdateDetail } from './valueUpdateDetail.ts';
