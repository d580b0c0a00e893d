import { ActionTypes } from '../actionTypes.ts';

/** `percentage` is the part of the whole run that this type has completed, from 0 to 1. */
export const traversalEntityLoading = (entity: string, percentage?: number) =>
  ({ type: ActionTypes.TRAVERSAL_ENTITY_LOADING, entity, isLoading: true, percentage }) as const;

export const traversalEntitySuccess = (entity: string, success: boolean, percentage: number) =>
  ({ type: ActionTypes.TRAVERSAL_ENTITY_SUCCESS, entity, success, percentage, isLoading: false }) as const;

export const traversalEntityError = (entity: string, error: string) =>
  ({ type: ActionTypes.TRAVERSAL_ENTITY_ERROR, entity, success: false, isLoading: false, error }) as const;
