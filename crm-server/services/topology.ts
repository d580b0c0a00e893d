import type { Route } from '../route.ts';

/** Returns the address of the system's other services: all of them are on this server. */
export const topology: readonly Route[] = [
  {
    method: 'GET',
    path: '/hlvnRestApi/resources/latest/TopologyRegistryEnterpriseApplicationEndpoints/CRV_SAAS_APP',
    answer: ({ origin }) => ({ status: 200, body: { ExternalEndpoint: origin } }),
  },
];
