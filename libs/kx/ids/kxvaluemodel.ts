export { getHints, getPendingHints, startValidation } from '../inputs/value/checks.ts';
export { type CommitRequest, type Outcome, ValueModel, type ValueRules } from '../inputs/value/valueModel.ts';
export { PlainHolder, type ValueHolder, type ValueState } from '../inputs/value/valueState.ts';
