/*
 * Builds the actions that report the progress of writes to the state. Saving, loading a row and
 * toggling a favorite each have their own phase name, so one key can be used for all three without
 * mixing their reports.
 */
import type { Row } from '../../model/row.ts';
import { phaseAt } from '../phases.ts';

const commitPhase = (key: string) => phaseAt('COMMIT', { key });
const rowPhase = (key: string) => phaseAt('ROW', { key });
const favoritePhase = (key: string) => phaseAt('TOGGLE_FAVORITE', { key });

export const commitLoading = (key: string, isLoading: boolean) => commitPhase(key).loading(isLoading);
export const commitSuccess = (key: string, row: Row) => commitPhase(key).success(row);
/**
 * Adds the code to the phase's failure action. Without a code, the property is present but
 * undefined.
 */
export const commitError = (key: string, message: string, errorCode?: string) => ({
  ...commitPhase(key).failure(message),
  errorCode,
});

export const rowLoading = (key: string, isLoading: boolean) => rowPhase(key).loading(isLoading);
export const rowSuccess = (key: string, row: Row) => rowPhase(key).success(row);
export const rowError = (key: string, message: string) => rowPhase(key).failure(message);

export const toggleFavoriteLoading = (key: string, isLoading: boolean) => favoritePhase(key).loading(isLoading);
/**
 * The row may be left out here, unlike in the other success actions.
 */
export const toggleFavoriteSuccess = (key: string, row?: Row) => favoritePhase(key).success(row);
export const toggleFavoriteError = (key: string, message: string) => favoritePhase(key).failure(message);
