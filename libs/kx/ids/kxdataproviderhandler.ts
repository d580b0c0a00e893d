export {
  type AddBusyState,
  DataProviderHandler,
  type HandlerCallback,
  type HandlerItem,
} from '../providers/dataProviderHandler.ts';
