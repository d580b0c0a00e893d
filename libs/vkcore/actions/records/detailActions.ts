/*
 * Builds the store actions for fetching one record. They all come from the same phases, so code
 * that reports a single step sends the same action types as a complete fetch. The local actions
 * report the device's answer, the remote ones the server's.
 */
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { phasesAt } from '../phases.ts';
import type { RouteDef } from '../requests/routeDef.ts';

export const detailPhases = (key: string, request?: RouteDef) => phasesAt('FETCH_DETAIL', { key, request });

export const fetchDetailLoading = (key: string, isLoading: boolean, request?: RouteDef) =>
  detailPhases(key, request).local.loading(isLoading);

/** Also updates a record in the state after it was written. */
export const fetchDetailSuccess = (key: string, collection: CollectionOfRows, request?: RouteDef) =>
  detailPhases(key, request).local.success(collection);

export const fetchDetailError = (key: string, message: string, request?: RouteDef) =>
  detailPhases(key, request).local.failure(message);

export const fetchDetailRemoteLoading = (key: string, isRemoteLoading: boolean, request?: RouteDef) =>
  detailPhases(key, request).remote.loading(isRemoteLoading);

/**
 * The phase sets both loading flags to false. The arguments come after the spread and replace
 * them, so a caller can deliver the server's record while `isLoading` stays true.
 */
export const fetchDetailRemoteSuccess = (
  key: string,
  isLoading: boolean,
  isRemoteLoading: boolean,
  collection: CollectionOfRows,
  request?: RouteDef,
) => ({ ...detailPhases(key, request).remote.success(collection), isLoading, isRemoteLoading });

/**
 * Here too the flags must follow the spread, or the phase's false values would win.
 */
export const fetchDetailRemoteError = (
  key: string,
  isLoading: boolean,
  isRemoteLoading: boolean,
  message: string,
  request?: RouteDef,
) => ({ ...detailPhases(key, request).remote.failure(message), isLoading, isRemoteLoading });
