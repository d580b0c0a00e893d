export { ConnectionManager, ConnectionManagerFactory } from '../connection/connectionManager.ts';
export { isAnsweredByServer } from '../connection/preAuth.ts';
export { RequestHandler } from '../connection/requestHandler.ts';
export { getServerTimeout } from '../connection/silentServer.ts';
