export { readMatching } from '../data/manager/readMatching.ts';
export { readAgain } from '../data/manager/recordChecks.ts';
export { SmartAccessDataProvider } from '../data/smartLists/smartAccessDataProvider.ts';
export { readServerVersion } from '../data/writes/serverVersion.ts';
export { watchWrites } from '../data/writes/staleReads.ts';
export { importRow } from '../definition/importRow.ts';
export type { DemoDataProvider } from '../demo/demoDataProvider.ts';
export { DemoSessionManager } from '../demo/demoSessionManager.ts';
export { AttachmentDescrip } from '../offline/descriptors/attachmentDescrip.ts';
export { DocumentDescrip } from '../offline/descriptors/documentDescrip.ts';
export { LOVDescrip } from '../offline/descriptors/lovDescrip.ts';
export { ManyToManyRelDescrip } from '../offline/descriptors/manyToManyRelDescrip.ts';
export { ObjectDescrip } from '../offline/descriptors/objectDescrip.ts';
export { PendingTransactionQDescrip } from '../offline/descriptors/pendingTransactionQDescrip.ts';
export { RecordDescrip } from '../offline/descriptors/recordDescrip.ts';
export { TransactionGroupDescrip } from '../offline/descriptors/transactionGroupDescrip.ts';
export { UrlDescrip } from '../offline/descriptors/urlDescrip.ts';
export { canKeepDrafts, continueQueued, isNewSaved, keepDraft, readDrafts, removeDraft } from '../offline/drafts.ts';
export {
  type DatabaseLoss,
  reportDatabaseLoss,
  reportNoStorage,
  subtractReceivedWrites,
  updateCalculated,
} from '../offline/hooks.ts';
export { KeywordsProvider } from '../offline/keywordsProvider.ts';
export {
  PendingTransactionProcessor,
  PendingTransactionProcessor as PendingTransactionQProvider,
} from '../offline/overlay/pendingTransactionProcessor.ts';
export { PersistenceManager } from '../offline/persistenceManager.ts';
export type { Draft } from '../offline/sql/drafts.ts';
