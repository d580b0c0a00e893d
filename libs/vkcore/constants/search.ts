export const search = {
  /** Identifies this app to the search service and the GraphQL service. */
  APPLICATION_UUID: '7c02b9e4-3a6d-4f81-9e25-b0d4c6a8f713',
  /** Documents in the describe store. All names but the first are followed by a resource. */
  FILE_ELASTIC_ENTITIES: 'elastic_entities',
  FILE_ELASTIC_ENTITY_FIELDS: 'elastic_fields_',
  FILE_ELASTIC_ENTITY_ATTRIBUTES: 'elastic_attributes_',
  FILE_ELASTIC_SAVED_SEARCHES: 'elastic_saved_searches_',
  /** Local-store keys. Those of date buckets are followed by "_" and a period. */
  LAST_REFRESHED_ELASTIC_ENTITIES: 'elastic_entities_time',
  LAST_REFRESHED_DATE_BUCKETS: 'date_buckets_time',
  DATE_BUCKETS_DATA: 'date_buckets',
  ELASTIC_ENTITIES_REFRESH_DAY_LIMIT: 7,
  DATE_BUCKETS_REFRESH_DAY_LIMIT: 1,
} as const;
