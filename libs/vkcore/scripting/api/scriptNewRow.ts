import { Constants } from '../../constants/index.ts';
import { DataManager } from '../../data/manager/dataManager.ts';
import { ScriptChildRowWrapper } from './scriptChildRowWrapper.ts';
import type { ScriptFieldContext } from './scriptFieldContext.ts';
import { ScriptRowWrapper } from './scriptRowWrapper.ts';

/** Makes records and items of child collections. */
export class ScriptNewRow {
  constructor(
    readonly context: ScriptFieldContext | undefined,
    readonly rowWrapper?: ScriptRowWrapper,
  ) {}

  /** An item is not in its collection until the record's `setColumn` puts it there. */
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
