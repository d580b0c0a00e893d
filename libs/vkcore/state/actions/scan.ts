import { ActionTypes } from '../actionTypes.ts';

/** Reports the progress of reading a business card, from 0 to 1. */
export const scanOcrProcess = (status: string, percentage: number, isDone: boolean) =>
  ({ type: ActionTypes.SCAN_OCR_PROCESS, status, percentage, isDone }) as const;
