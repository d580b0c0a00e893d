export {
  type CountChange,
  type PageChange,
  PagingDataProviderView,
  type PagingDataProviderViewOptions,
  type PagingEvents,
} from '../providers/paging/pagingDataProviderView.ts';
