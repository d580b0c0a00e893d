import { Logger } from '../../kernel/logger.ts';

export interface NativePickerRequest {
  readonly date: Date;
  readonly mode: 'date' | 'time';
  /** Milliseconds since the epoch. */
  readonly minDate?: number;
  readonly maxDate?: number;
  readonly minuteInterval?: number;
}

/** Calls back once: with the picked date, or with an error text, which begins with "cancel" when the user cancelled. */
export type NativePicker = (
  request: NativePickerRequest,
  onPicked: (date: Date | null | undefined) => void,
  onError: (message: string) => void,
) => void;

let nativePicker: NativePicker | undefined;

/** For the shell of a phone that has a picker of its own. */
export function setNativeDateTimePicker(picker: NativePicker | undefined): void {
  nativePicker = picker;
}

export const hasNativePicker = (): boolean => nativePicker !== undefined;

/** Undefined when the user cancelled, or the phone's picker failed. */
export function pickNatively(request: NativePickerRequest, failure: string): Promise<Date | undefined> {
  return new Promise((resolve) => {
    const fail = (message: string) => {
      if (!message.startsWith('cancel')) Logger.error(`${failure}${message}`);
      resolve(undefined);
    };
    if (nativePicker) nativePicker(request, (date) => resolve(date ?? undefined), fail);
    else resolve(undefined);
  });
}
