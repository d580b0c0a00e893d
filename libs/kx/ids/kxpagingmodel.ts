export { PagingModel, type SetPageOptions } from '../providers/paging/pagingModel.ts';
