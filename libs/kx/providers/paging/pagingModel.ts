import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';

export interface SetPageOptions {
  readonly pageSize?: number | undefined;
}

/** Interface through which paging controls change the page of a component or a provider. */
export interface PagingModel {
  /** The first page is 0. */
  setPage(page: number | string, options?: SetPageOptions): Promise<unknown>;
  getPage(): number;
  /** -1 if the end is unknown. */
  getPageCount(): number;
  getStartItemIndex(): number;
  getEndItemIndex(): number;
  /** -1 if unknown. */
  totalSize(): number;
  totalSizeConfidence(): 'actual' | 'atLeast' | 'unknown';
}

export const PagingModel = {
  EventType: { BEFOREPAGE: 'beforePage', PAGE: 'page', PAGECOUNT: 'pageCount' },
} as const;

_registerLegacyNamespaceProp('PagingModel', PagingModel);
