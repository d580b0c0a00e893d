export { AsyncDateRestrictionValidator } from '../locale/validation/asyncValidators.ts';
