import './kxeditablevalue.ts';

export { InputDate, type InputDateOptions } from '../inputs/datetime/inputDate.ts';
export { InputDateTime, type InputDateTimeOptions } from '../inputs/datetime/inputDateTime.ts';
export { InputTime, type InputTimeOptions } from '../inputs/datetime/inputTime.ts';
export {
  type NativePicker,
  type NativePickerRequest,
  setNativeDateTimePicker,
} from '../inputs/datetime/nativePicker.ts';
