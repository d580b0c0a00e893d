export { ConnectionManager, ConnectionManagerFactory } from '../connection/connectionManager.ts';
export { isSignOfServer } from '../connection/preAuth.ts';
export { RequestHandler } from '../connection/requestHandler.ts';
export { getPatience } from '../connection/silentLine.ts';
