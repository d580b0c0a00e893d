export { ConnectionManager, ConnectionManagerFactory } from '../connection/connectionManager.ts';
export { RequestHandler } from '../connection/requestHandler.ts';
