export { DownloadableFileRef } from '../actions/downloads/downloadableFileRef.ts';
export { Action } from '../model/action.ts';
export {
  type Assumption,
  findAssumptions,
  findObstacle,
  findPlans,
  findWinner,
  isPointlessAlone,
} from '../model/assumptions.ts';
export { Attribute } from '../model/attribute.ts';
export { CollectionOfRows } from '../model/collectionOfRows.ts';
export { VKCoreProperties } from '../model/coreProperties.ts';
export { DisplayAttribute } from '../model/displayAttribute.ts';
export { findCodeLists, findJointNames, findUniqueName } from '../model/jointValues.ts';
export { Link } from '../model/link.ts';
export { Lov, LovAtttributeMap } from '../model/lov.ts';
export { Query } from '../model/query.ts';
export { QueryParam } from '../model/queryParam.ts';
export { ResourceTypeDefinition } from '../model/resourceTypeDefinition.ts';
export { Row } from '../model/row.ts';
export { ShapedTypeDefinition } from '../model/shapedTypeDefinition.ts';
export { copyValues } from '../model/snapshot.ts';
export { TypeDefinition } from '../model/typeDefinition.ts';
export { UrlDefinition } from '../model/urlDefinition.ts';
export { GQLTypeDefinition } from '../search/graphQL/gqlTypeDefinition.ts';
export { ElasticURLDefinition } from '../search/query/elasticURLDefinition.ts';
export { UsageAction } from '../usage/usageAction.ts';
export { UserAction } from '../usage/userAction.ts';
export { UserActionType } from '../usage/userActionType.ts';
