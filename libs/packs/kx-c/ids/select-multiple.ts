export { SelectMultiple } from '../selectMultiple/selectMultiple.tsx';
