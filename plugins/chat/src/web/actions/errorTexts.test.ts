/*
 * Pins how raw error texts become words for a person: stacks and error names are cut off, messages
 * inside JSON are lifted out, and account codes become fixed sentences.
 */
import { expect, it } from 'vitest';
import { errorHint, errorMessageText } from './errorTexts';

// The token case also carries an account code, which proves that the sign-out check runs first.
it.each([
  ['TypeError: It broke\n    at run (a.js:1)', 'It broke'],
  ['Saw TypeError: in the middle', 'Saw TypeError: in the middle'],
  ['400 {"error":{"message":"No such model"}}', 'No such model'],
  ['402 {"error":{"code":"PAID_MODEL_AUTH_REQUIRED"}}', 'You need to connect to Vorn to use this model'],
  ['You need to sign up to keep going', 'You need to sign up for Vorn to keep going'],
  ['Your authentication token is invalid PAID_MODEL_AUTH_REQUIRED', "You've been signed out of Vorn"],
  ['{broken', '{broken'],
])('%j reads as %j', (text, shown) => {
  expect(errorMessageText(text)).toBe(shown);
});

it('says what helps after a sign-out', () => {
  expect(errorHint('Your authentication token is invalid')).toBe('Sign in again, then resend your message.');
});
