import type { Route } from '../route.ts';

/** Tells where the other services of this system are: all on this server. */
export const topology: readonly Route[] = [
  {
    method: 'GET',
    path: '/hlvnRestApi/resources/latest/TopologyRegistryEnterpriseApplicationEndpoints/CRV_SAAS_APP',
    answer: ({ origin }) => ({ status: 200, body: { ExternalEndpoint: origin } }),
  },
];
