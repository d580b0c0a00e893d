import { ActionTypes } from '../actionTypes.ts';

/** How far the reading of a card is, from 0 to 1. */
export const scanOcrProcess = (status: string, percentage: number, isDone: boolean) =>
  ({ type: ActionTypes.SCAN_OCR_PROCESS, status, percentage, isDone }) as const;
