/**
 * Turns a reason for a failed load into one sentence that names the host. Status codes are tried
 * first, then this table by exact name, then a general sentence, so a reason without an entry
 * still gets a text.
 */
const REASONS: Record<string, (host: string) => string> = {
  ConnectionRefused: (host) => `${host} refused the connection.`,
  NameNotResolved: (host) => `There is no site at ${host}.`,
  TimedOut: (host) => `${host} took too long to answer.`,
  InternetDisconnected: () => 'There is no internet connection.',
  AddressUnreachable: (host) => `${host} can't be reached.`,
  ConnectionClosed: (host) => `${host} closed the connection.`,
  ConnectionReset: (host) => `${host} closed the connection.`,
  ConnectionAborted: (host) => `${host} closed the connection.`,
  AccessDenied: (host) => `${host} may not be opened here.`,
  CERT_DATE_INVALID: (host) => `The certificate of ${host} has expired, or this computer's clock is wrong.`,
  CERT_COMMON_NAME_INVALID: (host) => `${host} shows the certificate of another site.`,
  CERT_AUTHORITY_INVALID: (host) => `This computer doesn't trust whoever has issued the certificate of ${host}.`,
  SSL_PROTOCOL_ERROR: (host) => `${host} doesn't speak HTTPS. Its address may begin with http://.`,
  BlockedByResponse: (host) => `${host} doesn't allow this page to be shown.`,
};

function textOf(reason: string, host: string, url: string): string {
  // The status of the site's latest answer.
  if (reason === '401') {
    return `${host} wants a name and a password. Enter them with its address: ${new URL(url).protocol}//name:password@${host}`;
  }
  if (/^3\d\d$/.test(reason)) return `${host} redirects without end.`;
  // Matches exactly three digits: 503 gives "answered with error 503", while 5030 falls through to
  // the table.
  if (/^[45]\d\d$/.test(reason)) return `${host} answered with error ${reason} and an empty page.`;
  const known = REASONS[reason]?.(host);
  // Certificate reasons with an entry keep their precise text; only the other CERT_ names end
  // here.
  return known ?? (reason.startsWith('CERT_') ? `The certificate of ${host} isn't valid.` : `${host} can't be loaded.`);
}

/** Says in words why a page did not load. */
export function failureText(reason: string, url: string): string {
  // An address that does not parse, such as the empty one of a blank page, and one without a host
  // both become "The page".
  const host = (URL.canParse(url) && new URL(url).host) || 'The page';
  // The cut bounds the text even when the host is very long.
  return textOf(reason, host, url).slice(0, 512);
}
