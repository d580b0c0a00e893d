export {
  type AddBusyState,
  DataProviderHandler,
  type HandlerCallback,
  type HandlerItem,
} from '../providers/dataProviderHandler.ts';
export { type DataProviderProps, withDataProvider } from '../providers/withDataProvider.ts';
