import type { ReleaseTrack } from '../stores/PreferencesStore';

/** Where a track's releases lie, from the address that they are published at; undefined without one. */
function channelUrl(track: ReleaseTrack, publishUrl: string | undefined): string | undefined {
  if (!publishUrl) return undefined;
  const url = new URL(publishUrl);
  if (url.protocol !== 'https:') throw new Error('UPDATE_PUBLISH_URL must use HTTPS.');
  return `${url.href.replace(/\/+$/, '')}/vorn-zudovuz/${track === 'stable' ? 'latest' : 'preview'}`;
}

const below = (channel: string | undefined, path: string) => channel && `${channel}/${path}`;

/** What a platform's own updater reads lies here. */
export const updateFeedUrl = (track: ReleaseTrack, publishUrl: string | undefined, platform: string, arch: string) =>
  below(channelUrl(track, publishUrl), `${platform}/${arch}`);

export const releaseManifestUrl = (track: ReleaseTrack, publishUrl: string | undefined) =>
  below(channelUrl(track, publishUrl), 'latest.json');

/** The notes of a version, else those of the newest one. */
export const releaseNotesUrl = (track: ReleaseTrack, publishUrl: string | undefined, version = 'latest') =>
  below(channelUrl(track, publishUrl), `release-notes/${encodeURIComponent(version)}.json`);
