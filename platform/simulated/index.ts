export { databaseCases, runCase as runDatabaseCase } from '../databases.cases.ts';
export { documentCases } from '../documents.cases.ts';
export { fileCases } from '../files.cases.ts';
export { answerHttpCase, httpCases } from '../http.cases.ts';
export { keychainCases } from '../keychain.cases.ts';
export { keyValueCases } from '../keyValue.cases.ts';
export { SimulatedPhone, type SimulatedPhoneOptions } from './phone.ts';
export { qrCode } from './sampleCode.ts';
export type { ServerSocket } from './sockets.ts';
