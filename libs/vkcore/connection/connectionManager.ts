import { type Connection, currentConnection } from './connection.ts';
import { HalcyneRequestHandler } from './halcyneRequestHandler.ts';
import { RequestHandler } from './requestHandler.ts';

export class ConnectionManager {
  constructor(private readonly connection: Connection) {}

  getRequestHandler(): RequestHandler {
    return new RequestHandler(this.connection);
  }

  getHalcyneRequestHandler(): HalcyneRequestHandler {
    return new HalcyneRequestHandler(this.connection);
  }
}

export const ConnectionManagerFactory = {
  /** Returns a manager for the server that the user is signed in to. */
  getConnectionManager: async (): Promise<ConnectionManager> => new ConnectionManager(currentConnection()),
};
