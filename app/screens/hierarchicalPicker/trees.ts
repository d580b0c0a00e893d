import type { model } from 'vkcore';

/** A hierarchy of groups and items that the user can pick from. */
export interface Tree {
  /** If undefined, the items are a flat list. */
  readonly groupResource?: string;
  readonly itemResource?: string;
  /** Names of the queries: for the top groups, for the contents of a group, and for a search in the whole tree. */
  readonly parentQuery: string;
  readonly childQuery: string;
  readonly search: string;
  /** Maps query parameters to the attributes of the opened group that provide their values. */
  readonly groupQueryParamMapping?: Readonly<Record<string, string>>;
  readonly itemQueryParamMapping?: Readonly<Record<string, string>>;
  /** Query parameters for the searched text. */
  readonly groupSearchParam?: string;
  readonly itemSearchParam?: string;
  /** True if the server can filter by the user's own territory. */
  readonly showFilters?: true;
}

const trees: Readonly<Record<string, Tree>> = {
  childRevenue: {
    groupResource: 'catalogProductGroups',
    itemResource: 'catalogProductItems',
    parentQuery: 'rootGroups',
    childQuery: 'inGroup',
    search: 'treeSearch',
    groupQueryParamMapping: { ParentProdGroupId: 'ProdGroupId' },
    itemQueryParamMapping: { ProdGroupId: 'ProdGroupId' },
    groupSearchParam: 'ProductGroupName',
    itemSearchParam: 'Description',
    showFilters: true,
  },
  classCodes: {
    groupResource: 'classCodes',
    parentQuery: 'rootCodes',
    childQuery: 'childCodes',
    search: 'treeSearch',
    groupQueryParamMapping: { ParentClassCode: 'ClassCode' },
    groupSearchParam: 'ClassCodeMeaning',
  },
  categories: {
    groupResource: 'categories',
    parentQuery: 'rootCategories',
    childQuery: 'childCategories',
    search: 'treeSearch',
    groupQueryParamMapping: { ParentCategoryId: 'CategoryId' },
    groupSearchParam: 'CategoryName',
  },
};

/** Returns the tree of a type. Types without a tree use their plain list. */
export const findTree = (objectName: string): Tree =>
  trees[objectName] ?? {
    itemResource: objectName,
    parentQuery: 'default',
    childQuery: 'default',
    search: 'simpleSearch',
  };

/** Query parameters that depend on the record for which a product is picked. */
const productUses: Readonly<Record<string, { readonly UsageModeCode: string; readonly UsageCode: string }>> = {
  opportunities: { UsageModeCode: 'SALES', UsageCode: 'OPPORTUNITY' },
  leads: { UsageModeCode: 'SALES', UsageCode: 'LEAD' },
};

/** The form for which the tree is opened. */
export interface TreeContext {
  readonly objectName: string;
  /** Type of the record that gets the picked value. */
  readonly parentObjectName: string | undefined;
  readonly row: model.Row | undefined;
  /** "Industry", "Organization" or "Category". Anything else means the product catalog. */
  readonly category: unknown;
  /** The company's default classification of industries. */
  readonly industryClasses: string | undefined;
}

export interface TreeQuery {
  readonly kind: 'parentQuery' | 'childQuery' | 'search';
  readonly part: 'group' | 'item';
  /** The opened group. */
  readonly group?: model.Row | undefined;
  readonly searchText?: string | undefined;
}

/** Returns the category of the class codes that the record's form offers. */
export function getParamsForClassCodeType({ category, row, industryClasses }: TreeContext): unknown {
  if (category === 'Industry') return row?.get('IndustryCodeType') || industryClasses;
  if (category === 'Organization') return row?.get('OrganizationType') || 'ORGANIZATION_TYPE';
  return undefined;
}

function getEligibilityParams({ parentObjectName, row }: TreeContext) {
  if (parentObjectName !== 'opportunities') return { OverrideEligYN: 'Y' };
  const country = row?.get('TargetPartyPrimaryAddressCountry');
  return country ? { CountryCodeForEligibilityCheck: country } : {};
}

/** Returns the query for the groups or the items of a level. */
export function getQuery(tree: Tree, context: TreeContext, { kind, part, group, searchText }: TreeQuery) {
  const { groupResource, itemResource, groupSearchParam, itemSearchParam } = tree;
  const mapping = (part === 'group' ? tree.groupQueryParamMapping : tree.itemQueryParamMapping) ?? {};
  const groupParams = group
    ? Object.fromEntries(Object.entries(mapping).map(([name, attribute]) => [name, group.get(attribute)]))
    : {};
  const needsClassCategory = groupResource === 'classCodes' && kind !== 'childQuery';
  const isForProducts = part === 'item' && itemResource === 'catalogProductItems';
  const params: Readonly<Record<string, unknown>> = {
    ...(needsClassCategory && { ClassCategory: getParamsForClassCodeType(context) }),
    ...groupParams,
    ...(kind === 'search' && groupSearchParam && { [groupSearchParam]: searchText }),
    ...(kind === 'search' && itemSearchParam && { [itemSearchParam]: searchText }),
    ...(context.objectName === 'childRevenue' && productUses[context.parentObjectName ?? '']),
    ...(isForProducts && getEligibilityParams(context)),
  };
  return { name: [tree[kind]], params };
}
