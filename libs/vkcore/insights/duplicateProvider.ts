import { RemoteDataProvider } from '../data/remote/remoteDataProvider.ts';
import type { RestResponse } from '../errors/restResponse.ts';
import { logged } from '../log/attempts.ts';
import type { Row } from '../model/row.ts';
import { Runtime } from '../runtime/runtime.ts';
import { expectService } from './serviceGuard.ts';

/** Asks which records of the server resemble one that the user is about to create. */
export class DuplicateProvider {
  static getInstance(): DuplicateProvider {
    return Runtime.current.get(DuplicateProvider);
  }

  /** The matches are the `result` of the answer's `data`. From now on all values of the row count as changed. */
  async getDuplicatesDataRemote(objectName: string, _routeDef: unknown, row: Row): Promise<RestResponse> {
    expectService('Duplicates');
    return logged('Error performing remote duplicate check: ', async () => {
      row.setSnapshots([{}]);
      return new RemoteDataProvider().fetchDuplicates(objectName, row, row.getChanges());
    });
  }
}
