export { WebStoreFactory } from '../webstore/webStoreFactory.ts';
