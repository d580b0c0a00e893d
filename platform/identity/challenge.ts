import { type ChallengeHandler, IdentityError } from './index.ts';

/** Asks the user, and fails as "cancelled" when they give up. */
export function askUser<Challenge, Answer>(
  ask: (challenge: Challenge, handler: ChallengeHandler<Answer>) => void,
  challenge: Challenge,
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    ask(challenge, {
      submit: resolve,
      cancel: () => reject(new IdentityError('cancelled', 'The user gave up')),
    });
  });
}
