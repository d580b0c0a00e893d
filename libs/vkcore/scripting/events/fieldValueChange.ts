import { runScripts } from '../../data/scripts.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import type { FunctionAction } from '../../state/store.ts';
import { fieldValueChangeError, fieldValueChangeProcessing, fieldValueChangeSuccess } from './scriptActions.ts';

/**
 * Runs the scripts for a field that the user has changed: "Name", or "Contacts.Name" of the child item at the index.
 * Resolves when they have ended. Never rejects.
 */
export const fieldValueChange =
  (
    key: string,
    request: { readonly objectName: string },
    attribute: string,
    row: Row,
    childIndex = -1,
  ): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const { objectName: resource } = request;
    const [firstPart = '', secondPart] = attribute.split('.');
    const name = secondPart ?? firstPart;
    const child = secondPart === undefined ? undefined : { name: firstPart, index: childIndex };
    dispatch(fieldValueChangeProcessing(key, resource, attribute, true));
    try {
      const event = 'onFieldValueChange';
      await runScripts.current({ key, event, row, resource, attribute: name, child, request });
      dispatch(fieldValueChangeSuccess(key, resource, name));
    } catch (error) {
      VKCoreLogger.getLogger().error(`The scripts of ${resource}.${attribute} failed: `, error);
      dispatch(fieldValueChangeError(key, resource, name, toError(error).message));
    }
  };
