import { TypedInput } from '../shared/field/index.ts';

export class InputTextViewModel extends TypedInput {}
