/*
 * Answers a browser at a sign-in address with one of five fixed pages. A path with a hexadecimal
 * token belongs to the sign-in attempts: while one waits for that token, a visit only asks, and
 * the form's `approve` carries it out. SIGN_IN_PATH leads to the MCP sign-ins instead. The handler
 * returns false, with the response untouched, for a path that is neither.
 */
import type { ServerResponse } from 'node:http';
import { SIGN_IN_CODE } from '../account/Account';
import type { SignInAttempts } from '../account/SignInAttempts';
import { SIGN_IN_PATH } from '../mcp/McpSignIns';
import type { McpSignIns } from '../mcp/McpSignIns';

const page = (title: string, content: string) => `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<style>
  :root { color-scheme: light dark; font: 1rem/1.5 system-ui, sans-serif }
  main { max-width: 28rem; margin: 20vh auto; padding: 0 1rem }
</style>
<main><h1>${title}</h1>${content}</main>
</html>
`;

/**
 * The form names no address or method, so the browser loads the same path again with
 * `?approve=yes` as its whole query; a `code` that was there is gone.
 */
const approval = (question: string) =>
  page('Sign in to Vorn?', `<p>${question}</p>\n<form><button name="approve" value="yes">Approve</button></form>`);
const APPROVAL = approval('Approve only if you have just begun to sign in.');
const APPROVAL_WITH_CODE = approval(`Approve only if Vorn shows this code: <strong>${SIGN_IN_CODE}</strong>`);
const SIGNED_IN = page('You are signed in', '<p>You can close this page and go back to Vorn.</p>');
/** Whether an MCP server lets the person in shows only after this page. */
const CAME_BACK = page('Go back to Vorn', '<p>It finishes the sign-in. You can close this page.</p>');
const OVER = page('This sign-in is over', '<p>Start again in Vorn.</p>');

/** The pages that people see when they sign in. Their addresses hold a secret, so they need no credentials. */
export const serveSignInPage =
  (signIns: readonly SignInAttempts[], mcpSignIns: McpSignIns) =>
  (path: string, query: URLSearchParams, response: ServerResponse) => {
    const [, token] = /^\/sign-in\/([0-9a-f]+)$/.exec(path) ?? [];
    if (token === undefined && path !== SIGN_IN_PATH) return false;
    const isAsked = token !== undefined && !query.has('approve') && signIns.some((one) => one.isWaiting(token));
    const choosePage = () => {
      if (isAsked) return query.has('code') ? APPROVAL_WITH_CODE : APPROVAL;
      if (token === undefined) return mcpSignIns.finish(query) ? CAME_BACK : OVER;
      return signIns.some((one) => one.approve(token)) ? SIGNED_IN : OVER;
    };
    // Chosen once and before the head is written: the status depends on it, and choosing may
    // itself approve or finish a sign-in.
    const content = choosePage();
    response
      .writeHead(content === OVER ? 404 : 200, {
        'content-type': 'text/html; charset=utf-8',
        'referrer-policy': 'no-referrer',
      })
      .end(content);
    return true;
  };
