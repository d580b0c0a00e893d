export { LengthFilter, type LengthFilterOptions } from '../locale/validation/lengthFilter.ts';
