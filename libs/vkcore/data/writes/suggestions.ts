import { Constants } from '../../constants/index.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { isOffline } from '../../device/deviceInfoProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { orElse } from '../../log/attempts.ts';
import type { Row } from '../../model/row.ts';
import { decodeBase64 } from '../../stores/base64.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { createEntry, storeCall } from './queueEntry.ts';

/** Text of a record that the server should analyze, to suggest next steps. */
export interface SuggestionText {
  readonly fieldName?: string | undefined;
  /** Record that the suggestions are for. Default: the record that contains the text. */
  readonly associatedRow?: Row | undefined;
}

type SuggestionPayload = {
  readonly textData: string;
  readonly parentObjectTypeCode: string;
  /** May be a local key while the payload waits in the queue. */
  readonly parentObjectId: string;
  readonly field: string;
};

/** Returns undefined if the save didn't change the text, or if the text is empty. */
export function createSuggestionPayload(
  row: Row,
  changes: ChangeTree,
  { fieldName, associatedRow: parent = row }: SuggestionText,
): SuggestionPayload | undefined {
  const value = fieldName && fieldName in changes ? row.get(fieldName) : undefined;
  const key = parent.getPrimaryKeyValue();
  const parentObjectTypeCode = getRealTypeOfResource(parent._getResourceName());
  if (!fieldName || !value || !key || !parentObjectTypeCode) return undefined;
  const isEncoded = row.getDefinition().typeDefinition.attributes.get(fieldName)?.type === 'attachment';
  const textData = isEncoded ? decodeText(String(value)) : String(value);
  return textData ? { textData, parentObjectTypeCode, parentObjectId: String(key), field: fieldName } : undefined;
}

/** Returns the text itself if it isn't encoded. */
function decodeText(text: string): string {
  try {
    return new TextDecoder().decode(decodeBase64(text));
  } catch {
    return text;
  }
}

/** Never fails: the record is saved, and an error would make the user save it again, which would duplicate it. */
export const queueSuggestion = (row: Row, changes: ChangeTree, text: SuggestionText): Promise<void> =>
  orElse('commitRow: CREATE SUGGESTION PTQ ENTRY failed : ', undefined, async () => {
    const payload = createSuggestionPayload(row, changes, text);
    if (payload) await storeCall(row, createEntry(row, payload, Constants.OFFLINE_TRANSACTION_TYPE_SEND_SUGGESTION));
  });

/** Never fails. */
export const sendSuggestionText = (payload: Readonly<Record<string, unknown>>): Promise<void> =>
  orElse('sendSuggestionText FAILED: ', undefined, async () => {
    const type = (await MetadataProvider.getInstance()).findType('salesSuggestions');
    const action = type?.getCollectionActions().get('ANALYZETEXT');
    if (!action) throw new VKCoreError(VKCoreErrorCode.INVALID_REQUEST, 'The server analyses no texts');
    if (isOffline()) {
      throw new VKCoreError(VKCoreErrorCode.NETWORK_UNAVAILABLE, 'The device is offline');
    }
    await new RemoteDataProvider().invokeAnalyzeText(action, payload);
  });
