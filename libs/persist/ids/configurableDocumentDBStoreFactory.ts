export { ConfigurableDocumentDBStoreFactory as configurableDocumentDBStoreFactory } from '../store/factories.ts';
