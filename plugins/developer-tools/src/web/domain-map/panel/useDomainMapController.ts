/*
 * Joins the preferences, the model, the 3D scene and the activity feed for the map's panel.
 * Preferences become switches, switches shape the model, and effects hand both to the scene.
 * Activity goes the other way: it is filtered, given to the scene as light, logged with its number
 * of listeners, and copied into React state at a limited rate.
 */
import { useEffect, useRef, useState } from 'react';
import { type ActivityEntry, DomainActivityLog } from '../activity/DomainActivityLog';
import { useDomainActivity } from '../activity/useDomainActivity';
import { routeActivity } from '../model/queries';
import { useDomainMapModel } from '../model/useDomainMapModel';
import { effectiveSwitches, useDomainMapPreferences } from './displayPreferences';
import { useDomainMapScene } from './useDomainMapScene';

/** However busy the program is, the feed is drawn no more often. */
const FEED_MS = 150;

/** Keeps picture, model and feed in step with what the person wants to see. */
export function useDomainMapController(selectedId: string | null, onSelect: (domainId: string | null) => void) {
  const switches = effectiveSwitches(useDomainMapPreferences());
  const { showDomains, showPlugins, showPoints, includeUnprovided, live, rotate } = switches;
  const { showUses, showCopies, showFeeds, onlyActive } = switches;
  const model = useDomainMapModel({
    includeDomains: showDomains,
    includeUnprovided,
    includePoints: showPoints,
    // Platforms alone, where there is nothing else to see.
    includeAllPlugins: showPlugins && !showDomains && !showPoints,
  });
  const { canvasRef, scene, failure } = useDomainMapScene(onSelect);
  // The scene is null until its code has loaded. It is a dependency of each of these effects, so a
  // scene that comes late, or replaces another, receives every current setting and not just the
  // next change.
  useEffect(() => scene?.show(model), [scene, model]);
  useEffect(() => scene?.select(selectedId), [scene, selectedId]);
  useEffect(() => scene?.setPaused(!live), [scene, live]);
  useEffect(() => scene?.setAutoRotate(rotate), [scene, rotate]);
  useEffect(() => scene?.setShowPlugins(showPlugins), [scene, showPlugins]);
  useEffect(() => scene?.setShowUses(showUses), [scene, showUses]);
  useEffect(() => scene?.setShowCopies(showCopies), [scene, showCopies]);
  useEffect(() => scene?.setShowFeeds(showFeeds), [scene, showFeeds]);
  useEffect(() => scene?.setOnlyActive(onlyActive), [scene, onlyActive]);

  // The initializer function makes one log for the life of the component; `new` in the body would
  // make one on each render.
  const [log] = useState(() => new DomainActivityLog());
  const [entries, setEntries] = useState<readonly ActivityEntry[]>([]);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  useDomainActivity(model, (activity) => {
    // What arrives while the map isn't live is dropped, not kept for later.
    if (!live || (activity.kind === 'state' && !switches.showState)) return;
    const { direct, relayed } = routeActivity(model, activity.domainId, activity);
    // `deliver` also counts while nothing is drawn. Without a scene the same routing gives the
    // number, so the feed works without a picture.
    log.add(activity, scene ? scene.deliver(activity) : direct.length + relayed.length);
    // The first activity starts the timer and later ones join it: those at 0, 40 and 140 ms appear
    // together at about 150 ms.
    timer.current ??= setTimeout(() => {
      // Without this reset `??=` would start no further timer, and the feed would stand still.
      timer.current = undefined;
      setEntries(log.entries());
    }, FEED_MS);
  });
  return { canvasRef, scene, failure, model, entries, switches };
}
