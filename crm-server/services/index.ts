/*
 * Joins the route arrays of the service modules into one flat list, which is the only thing
 * exported here. Each module defines its own paths and answers. This one contributes nothing but
 * their selection and order, so a new service takes an import above and a spread below.
 */
import type { Route } from '../route.ts';
import { actions } from './actions.ts';
import { appDefinition } from './appDefinition.ts';
import { appSettings } from './appSettings.ts';
import { assistantMessages } from './assistant.ts';
import { assistantAttachments } from './assistantAttachments.ts';
import { batch } from './batch.ts';
import { businessObjects } from './businessObjects.ts';
import { childObjects } from './childObjects.ts';
import { companySignals } from './companySignals.ts';
import { enclosures } from './enclosures.ts';
import { favorites } from './favorites.ts';
import { feeds } from './feeds.ts';
import { geocoder } from './geocoder.ts';
import { graphQL } from './graphQL/index.ts';
import { logUploads } from './logUploads.ts';
import { namedRoutes } from './namedRoutes.ts';
import { oauth } from './oauth.ts';
import { ping } from './ping.ts';
import { recommendationFeedback } from './recommendations.ts';
import { reports } from './reports.ts';
import { scripts } from './scripts.ts';
import { searchService } from './search/index.ts';
import { signedInUser } from './signedInUser.ts';
import { signInCheck } from './signInCheck.ts';
import { signInPages } from './signInPages.ts';
import { tokenRelay } from './tokenRelay.ts';
import { topology } from './topology.ts';
import { translations } from './translations.ts';

/**
 * Spreading copies the entries while this module loads, so each array must be complete by then.
 * Entries of one service stay together and in their own order: `ping` adds one route, and `oauth`
 * adds four in a row.
 */
export const routes: readonly Route[] = [
  ...ping,
  ...tokenRelay,
  ...topology,
  ...signInCheck,
  ...signInPages,
  ...oauth,
  ...signedInUser,
  ...namedRoutes,
  ...appDefinition,
  ...appSettings,
  ...scripts,
  ...translations,
  ...logUploads,
  ...businessObjects,
  ...childObjects,
  ...batch,
  ...actions,
  ...enclosures,
  ...favorites,
  ...graphQL,
  ...searchService,
  ...reports,
  ...feeds,
  ...companySignals,
  ...geocoder,
  ...recommendationFeedback,
  ...assistantMessages,
  ...assistantAttachments,
];
