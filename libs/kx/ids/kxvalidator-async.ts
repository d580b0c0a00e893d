export type { AsyncValidator } from '../locale/validation/validator.ts';
