export type * from '../datagrid/sources/gridProvider.ts';
export {
  DataGridProviderAddEvent,
  DataGridProviderRefreshEvent,
  DataGridProviderRemoveEvent,
  DataGridProviderUpdateEvent,
} from '../datagrid/sources/gridProvider.ts';
