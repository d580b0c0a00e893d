export { getHints, getPendingHints, startValidation } from '../inputs/value/checks.ts';
