/*
 * Checks the parameters that getQuery builds for the product and class code trees. Each table row
 * gives a tree, changes to the default context, the record's values, a query, and the exact
 * parameters expected. The name of the query isn't compared.
 */
import { expect, it } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { findTree, getQuery, type TreeContext, type TreeQuery } from './trees.ts';

useOfflineApp();

const inOpportunity = { UsageModeCode: 'SALES', UsageCode: 'OPPORTUNITY' };
const top: TreeQuery = { kind: 'parentQuery', part: 'group' };
const search: TreeQuery = { kind: 'search', part: 'item', searchText: 'door' };
/**
 * A search fills the parameters of both parts, so a query for items also sends the group name.
 */
const searchParams = { ProductGroupName: 'door', Description: 'door' };

// The first case has no eligibility parameters because it asks for groups. Sales orders have no
// usage codes, so their item search gets only the override.
it.each<[string, Partial<TreeContext>, Readonly<Record<string, unknown>>, TreeQuery, object]>([
  ['childRevenue', { parentObjectName: 'opportunities' }, {}, top, inOpportunity],
  [
    'childRevenue',
    { parentObjectName: 'opportunities' },
    { TargetPartyPrimaryAddressCountry: 'IE' },
    search,
    { ...searchParams, ...inOpportunity, CountryCodeForEligibilityCheck: 'IE' },
  ],
  ['childRevenue', { parentObjectName: 'salesOrders' }, {}, search, { ...searchParams, OverrideEligYN: 'Y' }],
  ['classCodes', { category: 'Industry' }, { IndustryCodeType: 'NACE' }, top, { ClassCategory: 'NACE' }],
  ['classCodes', { category: 'Industry' }, {}, top, { ClassCategory: 'SIC' }],
  ['classCodes', { category: 'Organization' }, {}, top, { ClassCategory: 'ORGANIZATION_TYPE' }],
])(
  'returns the query parameters for %s with the context %o and the record %o',
  async (objectName, context, values, treeQuery, params) => {
    const row = await sampleRecord('accounts', values);
    // The case's context is spread last so that it can replace these defaults.
    const fullContext = {
      objectName,
      parentObjectName: undefined,
      category: undefined,
      industryClasses: 'SIC',
      row,
      ...context,
    };
    expect(getQuery(findTree(objectName), fullContext, treeQuery).params).toEqual(params);
  },
);
