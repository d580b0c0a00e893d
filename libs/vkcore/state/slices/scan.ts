/*
 * Holds the latest progress report of a card scan. Each action carries all three values, so a
 * report leaves nothing of the previous one.
 */
import { change } from '../change.ts';
import { createReducer } from '../reducer.ts';

/** Progress of reading a scanned business card. */
export interface ScanState {
  readonly status?: string;
  readonly percentage?: number;
  readonly isDone?: boolean;
}

const initial: ScanState = {};

export const scanReducer = createReducer(initial, {
  SCAN_OCR_PROCESS: (state, { status, percentage, isDone }: Required<ScanState>) =>
    change(state, { status, percentage, isDone }),
});
