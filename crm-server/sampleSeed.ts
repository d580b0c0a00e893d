import type { Seed } from './state.ts';

/** Enough to look at. The first user is the one to sign in as. */
export const sampleSeed: Seed = {
  users: [{ name: 'niamh.doyle', password: 'perch-on-wire' }],
  resources: {
    accounts: {
      key: 'PartyId',
      records: [
        { PartyId: '300100000000001', OrganizationName: 'Ballymore Creamery', City: 'Mallow', Country: 'IE' },
        { PartyId: '300100000000002', OrganizationName: 'Kerrigan Cold Storage', City: 'Limerick', Country: 'IE' },
        { PartyId: '300100000000003', OrganizationName: 'Dunmore Bakery Group', City: 'Waterford', Country: 'IE' },
        { PartyId: '300100000000004', OrganizationName: 'Lough Derg Distillers', City: 'Killaloe', Country: 'IE' },
        { PartyId: '300100000000005', OrganizationName: 'Shannon Valley Meats', City: 'Limerick', Country: 'IE' },
      ],
    },
  },
};
