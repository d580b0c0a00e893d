import type { ListPriority } from '../../data/lov/listPrefetchQueue.ts';
import type { Row } from '../../model/row.ts';
import { ActionTypes } from '../../state/actionTypes.ts';
import type { LovItem } from '../../state/slices/lov.ts';

/** A request for a list of values, for one object type or record. */
export interface LovRequest extends ListPriority {
  readonly objectName: string;
  /** For fields of a child collection. `childIndex` is the displayed item. */
  readonly childName?: string | undefined;
  readonly childIndex?: number | undefined;
  readonly row?: Row | undefined;
  readonly id?: number | undefined;
}

/**
 * `parentValue` is required for lists that depend on another field. The state stores one list for each of that field's
 * values.
 */
export const fetchLovLoading = (
  resource: string,
  path: string,
  isLoading: boolean,
  request?: LovRequest,
  parentValue?: unknown,
) => ({ type: ActionTypes.FETCH_LOV_LOADING, resource, path, isLoading, request, parentValue }) as const;

export const fetchLovSuccess = (
  resource: string,
  path: string,
  data: readonly LovItem[] | undefined,
  selectedCode: unknown,
  selectedMeaning: unknown,
  request?: LovRequest,
  parentValue?: unknown,
) =>
  ({
    type: ActionTypes.FETCH_LOV_SUCCESS,
    resource,
    path,
    data,
    selectedCode,
    selectedMeaning,
    request,
    parentValue,
  }) as const;

export const fetchLovError = (
  resource: string,
  path: string,
  error: string,
  request?: LovRequest,
  parentValue?: unknown,
) => ({ type: ActionTypes.FETCH_LOV_ERROR, resource, path, error, request, parentValue }) as const;
