export { databaseCases, runCase as runDatabaseCase } from '../databases/databases.cases.ts';
export { documentCases } from '../documents/documents.cases.ts';
export { fileCases } from '../files/files.cases.ts';
export { answerHttpCase, httpCases } from '../http/http.cases.ts';
export { keychainCases } from '../storage/keychain.cases.ts';
export { keyValueCases } from '../storage/keyValue.cases.ts';
export { SimulatedPhone, type SimulatedPhoneOptions } from './phone.ts';
export { qrCode } from './sampleCode.ts';
export type { ServerSocket } from './sockets.ts';
