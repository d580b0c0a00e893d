import { Constants } from '../../constants/index.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { textOf } from '../db/values.ts';

interface UsedAction {
  readonly actionId: string;
  readonly count: number;
  /** Milliseconds since 1970, 0 for never. */
  readonly lastAccessed: number;
}

/** How often the user uses each action. */
export class ActionUse {
  constructor(private readonly database: MobileDatabase) {}

  /**
   * Starts counting uses of these actions. Returns the row id of the last new one, or -1 if all were already counted.
   */
  insertActions = async (actionIds: readonly string[]): Promise<number> => {
    const sql = 'INSERT OR IGNORE INTO action_access (action_id) SELECT value FROM json_each(?)';
    const { insertId } = await this.database.execute('insertActions', sql, [JSON.stringify(actionIds)]);
    return insertId || -1;
  };

  /** Counts a use, unless the last one was less than `detailViewAccessInterval` seconds ago. */
  updateAction = async (actionId: string): Promise<void> => {
    const now = Date.now();
    const sql = `UPDATE action_access SET count = count + 1, last_accessed = ? WHERE action_id = ? AND last_accessed < ?`;
    const latest = now - Constants.detailViewAccessInterval * 1000;
    await this.database.execute('updateAction', sql, [now, actionId, latest]);
  };

  /** Returns all actions if no ids are given. */
  getActions = async (actionIds?: readonly string[]): Promise<readonly UsedAction[]> => {
    const condition = actionIds ? 'WHERE action_id IN (SELECT value FROM json_each(?))' : '';
    const params = actionIds ? [JSON.stringify(actionIds)] : [];
    const { rows } = await this.database.execute('getActions', `SELECT * FROM action_access ${condition}`, params);
    return rows.map(({ action_id, count, last_accessed }) => {
      return { actionId: textOf(action_id) ?? '', count: Number(count), lastAccessed: Number(last_accessed) };
    });
  };
}
