import { hasPlugin, isAndroidApp } from './nativeBridge';
import { deviceTexts } from './pageStorage';

/* Whether a scorer floats over this phone's camera: all that a phone without one has to load of it. */

const SWITCH = 'kvt_bubble_on';

export const floatingScorerAvailable = () => isAndroidApp() && hasPlugin('KvtBubble');

export const isFloatingScorerOn = () => deviceTexts.get(SWITCH) === '1';
export const setFloatingScorerOn = (isOn: boolean) => void deviceTexts.set(SWITCH, isOn ? '1' : null);
