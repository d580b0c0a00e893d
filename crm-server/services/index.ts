import type { Route } from '../route.ts';
import { businessObjects } from './businessObjects.ts';
import { logUploads } from './logUploads.ts';
import { ping } from './ping.ts';
import { tokenRelay } from './tokenRelay.ts';
import { topology } from './topology.ts';

export const routes: readonly Route[] = [...ping, ...tokenRelay, ...topology, ...logUploads, ...businessObjects];
