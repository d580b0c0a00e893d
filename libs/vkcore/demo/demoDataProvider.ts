import type { Json } from 'platform';
import type { AppSettings } from '../definition/appSettings.ts';
import type { DefaultAppDefinitionProvider } from '../definition/metadataProviderFactory.ts';
import type { UserAccess, UserSettings } from '../definition/user/userDocuments.ts';
import type { ElasticEntityJson } from '../search/query/elasticEntity.ts';
import type { ElasticMappedAttributeJson } from '../search/query/elasticMappedAttribute.ts';
import type { ElasticSavedSearchJson } from '../search/query/elasticSavedSearch.ts';
import type { ElasticSortableAttributeJson } from '../search/query/elasticSortableAttribute.ts';
import type { RecordValues } from '../util/values.ts';

/** The search service's description of an object type. */
export interface DemoDescribe {
  readonly resource: string;
  readonly entity: ElasticEntityJson;
  readonly fields: readonly ElasticMappedAttributeJson[];
  readonly attributes: readonly ElasticSortableAttributeJson[];
}

interface Answer {
  readonly items: readonly RecordValues[];
}

export interface DemoRecords {
  readonly urlDescrip: { readonly url: string; readonly objectType: string };
  /** Texts may contain the placeholders "##Date##", and "##Date-7##" to "##Date+7##". */
  readonly response: Answer;
}

export interface DemoList {
  readonly url: string;
  readonly response: Answer;
}

/** Data that a server would provide, packaged with the app. */
export interface DemoDataProvider extends DefaultAppDefinitionProvider {
  /** Must turn on offline reading, because a demonstration reads all records from the device. */
  getAppSettings(): Promise<AppSettings>;
  getDescribes(): Promise<readonly DemoDescribe[]>;
  /** By real object type. */
  getSavedSearch(): Promise<Readonly<Record<string, readonly ElasticSavedSearchJson[]>>>;
  getUserSettings(): Promise<UserSettings | undefined>;
  getUserAccess(): Promise<UserAccess>;
  getUserPreferences(): Promise<ReadonlyMap<string, Json>>;
  getData(): Promise<readonly DemoRecords[]>;
  getLovs(): Promise<readonly DemoList[]>;
}
