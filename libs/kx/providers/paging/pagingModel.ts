import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';

export interface SetPageOptions {
  readonly pageSize?: number | undefined;
}

/** What shows one page of something at a time, for the controls that turn its pages. */
export interface PagingModel {
  /** The first page is 0. */
  setPage(page: number | string, options?: SetPageOptions): Promise<unknown>;
  getPage(): number;
  /** -1 while the end is open. */
  getPageCount(): number;
  getStartItemIndex(): number;
  getEndItemIndex(): number;
  /** -1 when it is not known. */
  totalSize(): number;
  totalSizeConfidence(): 'actual' | 'atLeast' | 'unknown';
}

export const PagingModel = {
  EventType: { BEFOREPAGE: 'beforePage', PAGE: 'page', PAGECOUNT: 'pageCount' },
} as const;

_registerLegacyNamespaceProp('PagingModel', PagingModel);
