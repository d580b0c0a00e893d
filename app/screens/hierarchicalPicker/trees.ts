import type { model } from 'vkcore';

/** What is picked from groups that hold groups and items. */
export interface Tree {
  /** Without it, the items are one flat list. */
  readonly groupResource?: string;
  readonly itemResource?: string;
  /** Names of queries: for the topmost groups, for what a group holds, and for a text anywhere in the tree. */
  readonly parentQuery: string;
  readonly childQuery: string;
  readonly search: string;
  /** From parameters to the attributes of the opened group that fill them. */
  readonly groupQueryParamMapping?: Readonly<Record<string, string>>;
  readonly itemQueryParamMapping?: Readonly<Record<string, string>>;
  /** The parameters that take the text. */
  readonly groupSearchParam?: string;
  readonly itemSearchParam?: string;
  /** Whether the user's own territory can be told from the rest. */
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

/** Types without a tree of their own are picked from their plain list. */
export const findTree = (objectName: string): Tree =>
  trees[objectName] ?? {
    itemResource: objectName,
    parentQuery: 'default',
    childQuery: 'default',
    search: 'simpleSearch',
  };

/** Where the picked product is to be used. */
const productUses: Readonly<Record<string, { readonly UsageModeCode: string; readonly UsageCode: string }>> = {
  opportunities: { UsageModeCode: 'SALES', UsageCode: 'OPPORTUNITY' },
  leads: { UsageModeCode: 'SALES', UsageCode: 'LEAD' },
};

/** What the tree is opened for. */
export interface TreeContext {
  readonly objectName: string;
  /** The type of the record whose form gets the pick. */
  readonly parentObjectName: string | undefined;
  readonly row: model.Row | undefined;
  /** "Industry", "Organization" or "Category". Anything else is a catalogue of products. */
  readonly category: unknown;
  /** The company's usual classes of industries. */
  readonly industryClasses: string | undefined;
}

export interface TreeQuestion {
  readonly kind: 'parentQuery' | 'childQuery' | 'search';
  readonly part: 'group' | 'item';
  /** The group that is opened. */
  readonly group?: model.Row | undefined;
  readonly searchText?: string | undefined;
}

/** Which class codes the record's form offers. */
export function getParamsForClassCodeType({ category, row, industryClasses }: TreeContext): unknown {
  if (category === 'Industry') return row?.get('IndustryCodeType') || industryClasses;
  if (category === 'Organization') return row?.get('OrganizationType') || 'ORGANIZATION_TYPE';
  return undefined;
}

function eligibilityIn({ parentObjectName, row }: TreeContext) {
  if (parentObjectName !== 'opportunities') return { OverrideEligYN: 'Y' };
  const country = row?.get('TargetPartyPrimaryAddressCountry');
  return country ? { CountryCodeForEligibilityCheck: country } : {};
}

/** What the services are asked for one part of a level. */
export function getQuery(tree: Tree, context: TreeContext, { kind, part, group, searchText }: TreeQuestion) {
  const { groupResource, itemResource, groupSearchParam, itemSearchParam } = tree;
  const mapping = (part === 'group' ? tree.groupQueryParamMapping : tree.itemQueryParamMapping) ?? {};
  const ofGroup = group
    ? Object.fromEntries(Object.entries(mapping).map(([name, attribute]) => [name, group.get(attribute)]))
    : {};
  const isOfClasses = groupResource === 'classCodes' && kind !== 'childQuery';
  const isOfProducts = part === 'item' && itemResource === 'catalogProductItems';
  const params: Readonly<Record<string, unknown>> = {
    ...(isOfClasses && { ClassCategory: getParamsForClassCodeType(context) }),
    ...ofGroup,
    ...(kind === 'search' && groupSearchParam && { [groupSearchParam]: searchText }),
    ...(kind === 'search' && itemSearchParam && { [itemSearchParam]: searchText }),
    ...(context.objectName === 'childRevenue' && productUses[context.parentObjectName ?? '']),
    ...(isOfProducts && eligibilityIn(context)),
  };
  return { name: [tree[kind]], params };
}
