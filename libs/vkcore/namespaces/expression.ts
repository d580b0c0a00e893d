export { allowsEditing } from '../data/expressions.ts';
export { Expression } from '../scripting/expressions/expression.ts';
