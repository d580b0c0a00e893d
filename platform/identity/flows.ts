/*
 * Maps the `type` of sign-in properties to the flow class that implements it, and passes on the
 * dependencies that class takes. `BrowserIdentity` imports this module only when a flow is needed,
 * so the static imports here decide which flow code is loaded together at that point. Nothing is
 * kept between calls.
 */
import type { Http } from '../http/index.ts';
import type { Keychain } from '../storage/keychain.ts';
import { BasicFlow } from './basic.ts';
import { FederatedFlow } from './federated.ts';
import type {
  BasicAuthProperties,
  FederatedAuthProperties,
  IdentityFlow,
  LocalAuthProperties,
  LocalIdentityFlow,
  OAuthProperties,
} from './index.ts';
import { type BiometricSensor, LocalFlow } from './local.ts';
import { OAuthFlow } from './oauth.ts';
import type { SignInPages } from './pages.ts';

/** Features of the phone that sign-in flows need. */
export interface IdentityDependencies {
  readonly http: Http;
  readonly keychain: Keychain;
  readonly pages: SignInPages;
  readonly sensor: BiometricSensor;
}

export type AnyAuthProperties = BasicAuthProperties | FederatedAuthProperties | OAuthProperties | LocalAuthProperties;

export function createFlow(properties: LocalAuthProperties, dependencies: IdentityDependencies): LocalIdentityFlow;
export function createFlow(properties: AnyAuthProperties, dependencies: IdentityDependencies): IdentityFlow;
export function createFlow(
  properties: AnyAuthProperties,
  { http, keychain, pages, sensor }: IdentityDependencies,
): IdentityFlow {
  // There's no default: under strict null checks, a type added to the union without a case here
  // fails to compile, as the function could then end without a return.
  switch (properties.type) {
    case 'basic':
      return new BasicFlow(properties, http, keychain);
    case 'federated':
      return new FederatedFlow(properties, http, pages);
    case 'oauth':
      return new OAuthFlow(properties, http, keychain, pages);
    case 'local':
      return new LocalFlow(properties, keychain, sensor);
  }
}
