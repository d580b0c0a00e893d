/*
 * Importing this module registers the messaging classes in the legacy namespace; it exports
 * nothing.
 */
import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';
import { ComponentMessaging } from './componentMessaging.ts';
import { ComponentValidity } from './componentValidity.ts';
import { DefaultMessagingStrategy } from './defaultMessagingStrategy.ts';
import { MessagingStrategy } from './messagingStrategy.ts';
import { PlaceholderMessagingStrategy } from './placeholderMessagingStrategy.ts';

/**
 * The keys become the registered names, so renaming one changes what users of the namespace find.
 */
const classes = {
  ComponentMessaging,
  ComponentValidity,
  DefaultMessagingStrategy,
  MessagingStrategy,
  PlaceholderMessagingStrategy,
};

for (const [name, value] of Object.entries(classes)) _registerLegacyNamespaceProp(name, value);
