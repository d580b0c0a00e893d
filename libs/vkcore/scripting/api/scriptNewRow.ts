import { Constants } from '../../constants/index.ts';
import { DataManager } from '../../data/manager/dataManager.ts';
import { ScriptChildRowWrapper } from './scriptChildRowWrapper.ts';
import type { ScriptFieldContext } from './scriptFieldContext.ts';
import { ScriptRowWrapper } from './scriptRowWrapper.ts';

/** Creates records and child items. */
export class ScriptNewRow {
  constructor(
    readonly context: ScriptFieldContext | undefined,
    readonly rowWrapper?: ScriptRowWrapper,
  ) {}

  /** A child item isn't part of its collection until it's added with the record's `setColumn`. */
  async createNewRow(
    isChild: boolean,
    resource: string,
    childName = '',
  ): Promise<ScriptRowWrapper | ScriptChildRowWrapper | undefined> {
    if (!isChild) {
      return new ScriptRowWrapper(await new DataManager().createRow(resource, Constants.EDIT_VEIW), this.context);
    }
    const item = this.rowWrapper?.getRow().createNewChildRow(childName);
    return item && new ScriptChildRowWrapper(item, resource, this.context, childName);
  }
}
