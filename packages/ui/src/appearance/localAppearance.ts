import { appearanceSources, defaultAppearance, normalizeTextSizes } from '../themes';
import type { AppearancePreferences } from '../themes';

/** The copy of the appearance that the page reads before the interface exists. All windows share it. */
const keys = {
  source: 'theme:v1',
  ids: 'appTheme:v1',
  vibrancy: 'sidebar-vibrancy:v1',
  textSizes: 'textSize:v1',
} as const;

const ADOPTED_KEY = 'vorn.shell:local-appearance-adopted';

/** Storage can be switched off or full; the window then does without. */
function attempt<Result>(access: () => Result): Result | undefined {
  try {
    return access();
  } catch {
    return undefined;
  }
}

const readText = (key: string): string | null => attempt(() => localStorage.getItem(key)) ?? null;

const readJson = (key: string): unknown => attempt(() => JSON.parse(readText(key) ?? 'null'));

export function hasLocalAppearance(): boolean {
  return Object.values(keys).some((key) => readText(key) !== null);
}

export function readLocalAppearance(): AppearancePreferences {
  const storedSource = readText(keys.source);
  const ids = readJson(keys.ids) as { themeId?: unknown; accentId?: unknown } | null | undefined;
  const textSizes = readJson(keys.textSizes);
  return {
    source: appearanceSources.find((source) => source === storedSource) ?? defaultAppearance.source,
    themeId: typeof ids?.themeId === 'string' ? ids.themeId : defaultAppearance.themeId,
    accentId: typeof ids?.accentId === 'string' ? ids.accentId : defaultAppearance.accentId,
    sidebarVibrancy: readText(keys.vibrancy) !== 'false',
    textSizes: normalizeTextSizes(textSizes),
  };
}

export function writeLocalAppearance({
  source,
  themeId,
  accentId,
  sidebarVibrancy,
  textSizes: { ui, chat },
}: AppearancePreferences): void {
  attempt(() => {
    localStorage.setItem(keys.source, source);
    localStorage.setItem(keys.ids, JSON.stringify({ themeId, accentId }));
    localStorage.setItem(keys.vibrancy, String(sidebarVibrancy));
    localStorage.setItem(keys.textSizes, JSON.stringify({ ui, chat }));
  });
}

export function sameAppearance(first: AppearancePreferences, second: AppearancePreferences): boolean {
  return (
    first.source === second.source &&
    first.themeId === second.themeId &&
    first.accentId === second.accentId &&
    first.sidebarVibrancy === second.sidebarVibrancy &&
    first.textSizes.ui === second.textSizes.ui &&
    first.textSizes.chat === second.textSizes.chat
  );
}

/**
 * Once for all windows and launches: an appearance that only this page's storage knew becomes the saved one, unless
 * something else than the defaults was saved already.
 */
export function adoptLocalAppearance(
  cached: AppearancePreferences | undefined,
  saved: AppearancePreferences,
  send: (appearance: AppearancePreferences) => void,
): void {
  const isFirstTime = attempt(() => {
    if (localStorage.getItem(ADOPTED_KEY) !== null) return false;
    localStorage.setItem(ADOPTED_KEY, '1');
    return true;
  });
  if (isFirstTime && cached && sameAppearance(saved, defaultAppearance) && !sameAppearance(cached, saved)) send(cached);
}
