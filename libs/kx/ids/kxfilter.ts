export type { Filter } from '../locale/validation/lengthFilter.ts';
