export {
  type DataMapping,
  ListDataProviderView,
  type ListDataProviderViewOptions,
} from '../providers/view/listDataProviderView.ts';
