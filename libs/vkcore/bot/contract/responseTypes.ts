import type { ChangeTree } from '../../util/changes.ts';
import type { BotQueryParam } from './botQueryRequest.ts';
import { BotRestRequest } from './botRestRequest.ts';
import { parseStored, pick } from './stored.ts';
import { BotResponseTypes } from './vocabulary.ts';

/** Describes how the records of an answer were found. */
export class BotResponseType {
  constructor(readonly type: BotResponseTypes) {}
}

const {
  SAVED_SEARCH,
  KEYWORD_SEARCH,
  DYNAMIC_PARAMS,
  NO_ACTION_MESSAGE,
  PREDEFINED_QUERY,
  COMMIT_RESPONSE,
  NEXT_PAGE,
  PREV_PAGE,
} = BotResponseTypes;

function read<Type extends BotResponseTypes, Response extends object>(
  text: string,
  types: readonly Type[],
  make: new (type: Type) => Response,
  fields: readonly string[],
): Response | undefined {
  const stored = parseStored(text, 'Unable to parse bot_response_type ');
  const type = types.find((accepted) => accepted === stored?.type);
  return stored && type && Object.assign(new make(type), pick(stored, fields));
}

export class SavedSearchResponseType extends BotResponseType {
  /** Conditions that the user has added. */
  dynamicParams?: readonly BotQueryParam[];
  savedSearchName?: string | undefined;
  queryUuid?: string | undefined;

  static fromJSON(text: string): SavedSearchResponseType | undefined {
    return read(text, [SAVED_SEARCH], SavedSearchResponseType, ['savedSearchName', 'queryUuid', 'dynamicParams']);
  }
}

export class KeywordSearchResponseType extends BotResponseType {
  searchText?: string;

  static fromJSON(text: string): KeywordSearchResponseType | undefined {
    return read(text, [KEYWORD_SEARCH], KeywordSearchResponseType, ['searchText']);
  }
}

export class DynamicParamsResponseType extends BotResponseType {
  dynamicParams?: readonly BotQueryParam[];
  id?: string | undefined;

  static fromJSON(text: string): DynamicParamsResponseType | undefined {
    return read(text, [DYNAMIC_PARAMS], DynamicParamsResponseType, ['dynamicParams', 'id']);
  }
}

/** An answer that only consists of a message, such as "CANCEL_TRANSACTION" when the user abandons a new record. */
export class NoActionMessageResponseType extends BotResponseType {
  messageId?: string;

  static fromJSON(text: string): NoActionMessageResponseType | undefined {
    return read(text, [NO_ACTION_MESSAGE], NoActionMessageResponseType, ['messageId']);
  }
}

export class PredefinedQueryResponseType extends BotResponseType {
  /** Conditions that the user has added. */
  dynamicParams?: readonly BotQueryParam[];
  predefinedQuery?: string;

  static fromJSON(text: string): PredefinedQueryResponseType | undefined {
    return read(text, [PREDEFINED_QUERY], PredefinedQueryResponseType, ['predefinedQuery', 'dynamicParams']);
  }
}

export class CommitResponseType extends BotResponseType {
  changes?: ChangeTree | undefined;

  static fromJSON(text: string): CommitResponseType | undefined {
    return read(text, [COMMIT_RESPONSE], CommitResponseType, ['changes']);
  }
}

export class PagingResponseType extends BotResponseType {
  botRestRequest?: BotRestRequest | undefined;

  static fromJSON(text: string): PagingResponseType | undefined {
    const paging = read(text, [NEXT_PAGE, PREV_PAGE], PagingResponseType, ['botRestRequest']);
    if (paging) paging.botRestRequest = BotRestRequest.fromJSON(JSON.stringify(paging.botRestRequest ?? null));
    return paging;
  }
}
