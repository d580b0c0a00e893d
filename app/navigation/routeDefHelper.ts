/*
 * Functions that build requests for the records that a screen reads or saves. If a request needs further options, add
 * them to a copy of the result. Arguments that are left out become undefined properties.
 */

type Values = Readonly<Record<string, unknown>>;

/** Maps query parameters to the fields of the row that provide their values. */
export type FieldMapping = Readonly<Record<string, string>>;

interface Feature {
  readonly objectName?: string | undefined;
  readonly name?: string | undefined;
  readonly useElastic?: boolean | undefined;
  readonly type?: string | undefined;
}

interface QueriedFeature<Row, Elastic> extends Feature {
  readonly row?: Row;
  readonly smartAccess?: boolean | undefined;
  readonly elastic?: Elastic;
}

const defaultQuery = ['default'] as const;

const resourceOf = ({ objectName, name = '' }: Feature) => objectName ?? name;

export const getRouteDef = <Query, Context>(objectName: string, query: Query, type?: string, context?: Context) => ({
  objectName,
  query,
  type,
  context,
});

export const getRouteDefForFeature = (feature: Feature) => ({
  objectName: resourceOf(feature),
  query: { name: defaultQuery },
  useElastic: feature.useElastic,
  type: feature.type,
});

export const getRouteDefForFeatureWithQuery = <Row, Elastic>(
  feature: QueriedFeature<Row, Elastic>,
  queryName: string,
) => ({
  objectName: resourceOf(feature),
  query: { name: [queryName] },
  row: feature.row,
  smartAccess: feature.smartAccess,
  useElastic: feature.useElastic,
  elastic: feature.elastic,
});

export const getRouteDefForDetailRow = <Row>(objectName: string, row: Row, type?: string) => ({
  objectName,
  row,
  type,
});

export const getRouteDefForPrimaryKey = <Key>(objectName: string, key: Key, type?: string) => ({
  objectName,
  query: { params: { $key: key } },
  type,
});

/** For a record that was opened from another record's field. */
export const getRouteDefForSelectorNavigation = (objectName: string, params: Values) => ({
  objectName,
  query: { name: defaultQuery, params },
});

/** For records that are related to another one. "m2m" is for many-to-many relations. */
export const getRouteDefForRelatedEntity = <Row, Detail>(
  objectName: string,
  parentObjectName: string,
  fieldMapping: FieldMapping,
  row: Row,
  detail?: Detail,
  storeType?: string,
  stateId?: string,
  relationType = 'create',
) => ({
  objectName,
  query: relationType === 'm2m' ? { name: ['relatedSearch'], fieldMapping } : { fieldMapping },
  context: { parentState: { objectName: parentObjectName } },
  row,
  type: relationType,
  isRelated: true,
  detail,
  storeType,
  stateId,
  orderBy: 'default',
  // The search service doesn't know which account a contact belongs to.
  ...(objectName === 'contacts' && parentObjectName === 'accounts' && { useElastic: false }),
});

export const getRouteDefForCollection = <File, Row>(fileUrls: readonly File[], rows?: readonly Row[]) => ({
  fileUrls,
  rows,
});

export const getRouteDefForCreate = (objectName: string, type: string) => ({ objectName, type });

export const getRouteDefForEditOrSummaryView = <Detail>(
  objectName: string,
  detail: Detail,
  storeType: string,
  stateId: string,
) => ({ objectName, detail, storeType, stateId });

export const getRouteDefForDetailView = <Detail>(
  objectName: string,
  childName: string,
  detail: Detail,
  storeType: string,
  stateId: string,
) => ({ objectName, childName, detail, storeType, stateId });

export const getRouteDefForChildEdit = <Detail, Child, Item>(
  objectName: string,
  detail: Detail,
  child: Child,
  childItem: Item,
  childActionType: string,
  storeType: string,
  stateId: string,
) => ({ objectName, detail, child, childItem, childActionType, storeType, stateId });

export const getRouteDefForAttachmentEdit = <Child>(objectName: string, actionType: string, child: Child) => ({
  objectName,
  actionType,
  child,
});

export const getRouteDefForLeadRetireRejectReasonEdit = getRouteDefForAttachmentEdit;
