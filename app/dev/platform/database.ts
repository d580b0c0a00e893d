/*
 * Tries out the platform's databases with a sample table and a statement that the user can edit.
 * Actions that work with the content go through one helper, which opens the database with the
 * typed key, runs the work and closes it again. Removing and taking over are calls to the platform
 * itself and don't open the database here.
 */
import type { Database } from 'platform';
import { Runtime } from 'vkcore';
import { actionsWithLog } from '../actions.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const name = 'workbench';

export const piece: Piece = {
  title: 'Database',
  render(host) {
    const { databases } = Runtime.current.platform;
    const key = labelledInput('Key', 'crow on a wire');
    const sql = labelledInput('Statement', 'SELECT * FROM visits ORDER BY id DESC LIMIT 5');

    /**
     * Reopens the database for each action, so that the action only sees stored data, and fails if the key is wrong.
     */
    async function use<T>(work: (database: Database) => Promise<T>): Promise<T> {
      const database = await databases.open({ name, key: key.input.value });
      try {
        // The await matters: if the promise were returned directly, the finally block would close
        // the database while the work is still running.
        return await work(database);
      } finally {
        // Also runs after a failed statement, so that an error doesn't leave this connection open.
        await database.close();
      }
    }

    host.append(
      make('div', { className: 'workbench-form' }, key.field, sql.field),
      actionsWithLog({
        'Write a row': () =>
          use((database) =>
            database.transaction(async (tx) => {
              // Creating the table in the transaction of the insert means that the first write
              // needs no setup. Later writes find the table and keep its rows.
              await tx.execute('CREATE TABLE IF NOT EXISTS visits (id INTEGER PRIMARY KEY, place TEXT, time TEXT)');
              const values = ['Ballymore Creamery', new Date().toISOString()];
              return tx.execute('INSERT INTO visits (place, time) VALUES (?, ?)', values);
            }),
          ),
        'Run the statement': () => use((database) => database.execute(sql.input.value)),
        Size: () => use(async (database) => `${await database.size()} bytes`),
        Remove: () => databases.remove({ name }),
        'Take over from another tab': () => databases.takeOver(),
      }),
    );
  },
};
