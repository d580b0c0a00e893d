import { Logger } from '../../kernel/logger.ts';

export interface NativePickerRequest {
  readonly date: Date;
  readonly mode: 'date' | 'time';
  /** Milliseconds since the epoch. */
  readonly minDate?: number;
  readonly maxDate?: number;
  readonly minuteInterval?: number;
}

/** Calls one of the callbacks once. An error message that begins with "cancel" means that the user canceled. */
export type NativePicker = (
  request: NativePickerRequest,
  onPicked: (date: Date | null | undefined) => void,
  onError: (message: string) => void,
) => void;

let nativePicker: NativePicker | undefined;

/** Called by the native app around this one, if the phone has its own picker. */
export function setNativeDateTimePicker(picker: NativePicker | undefined): void {
  nativePicker = picker;
}

export const hasNativePicker = (): boolean => nativePicker !== undefined;

/** Returns undefined if the user canceled, or if the phone's picker failed. */
export function pickNatively(request: NativePickerRequest, errorPrefix: string): Promise<Date | undefined> {
  return new Promise((resolve) => {
    const handleError = (message: string) => {
      if (!message.startsWith('cancel')) Logger.error(`${errorPrefix}${message}`);
      resolve(undefined);
    };
    if (nativePicker) nativePicker(request, (date) => resolve(date ?? undefined), handleError);
    else resolve(undefined);
  });
}
