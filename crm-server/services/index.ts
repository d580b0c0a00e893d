import type { Route } from '../route.ts';
import { businessObjects } from './businessObjects.ts';
import { ping } from './ping.ts';

export const routes: readonly Route[] = [...ping, ...businessObjects];
