import './kxeditablevalue.ts';

export { InputNumber, type InputNumberOptions } from '../inputs/number/inputNumber.ts';
