import { isServerSilent } from '../connection/silentServer.ts';
import { RemoteDataProvider } from '../data/remote/remoteDataProvider.ts';
import type { RestResponse } from '../errors/restResponse.ts';
import { logged } from '../log/attempts.ts';
import type { Row } from '../model/row.ts';
import { Hook } from '../runtime/hook.ts';
import { Runtime } from '../runtime/runtime.ts';
import { requireService } from './serviceGuard.ts';

/** Finds records on the server that resemble the one that the user is about to create. */
export class DuplicateProvider {
  /** Milliseconds that a save waits for this check. Without an answer, the record is created anyway. */
  static readonly timeout = new Hook(8_000);

  static getInstance(): DuplicateProvider {
    return Runtime.current.get(DuplicateProvider);
  }

  /** The answer's `data` contains the matches in `result`. Afterwards, all values of the row count as changed. */
  async getDuplicatesDataRemote(objectName: string, _routeDef: unknown, row: Row): Promise<RestResponse> {
    requireService('Duplicates');
    return logged('Error performing remote duplicate check: ', async () => {
      if (isServerSilent()) throw new Error('The server does not answer');
      row.setSnapshots([{}]);
      const signal = AbortSignal.timeout(DuplicateProvider.timeout.current);
      return new RemoteDataProvider(signal).fetchDuplicates(objectName, row, row.getChanges());
    });
  }
}
