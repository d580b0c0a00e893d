export { Expression } from '../scripting/expressions/expression.ts';
