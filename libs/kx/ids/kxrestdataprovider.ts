export {
  type CompleteMutation,
  RESTDataProvider,
  type RESTDataProviderOptions,
} from '../providers/rest/restDataProvider.ts';
export type * from '../providers/rest/transforms.ts';
