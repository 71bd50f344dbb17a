/*
 * Draws the app's main tabs as a row of buttons and reports which one was pressed. The bar keeps
 * no state: the open tab comes in as a value, and a press changes nothing until the parent passes
 * a new one.
 */
import type { ReactNode } from 'react';
import { classNames } from '../../kit/style/classNames';
import { APP_TAB_IDS, type AppTab } from './shellHistory';

/** Drawn, not emoji: they take the colour of the tab and look the same on every phone. */
const icon = (drawing: ReactNode) => (
  <svg viewBox="0 0 24 24" width="24" height="24" aria-hidden focusable="false">
    {drawing}
  </svg>
);

/**
 * The order on screen comes from APP_TAB_IDS, not from here. The Record type makes an AppTab
 * without a label and an icon a type error.
 */
export const APP_TABS: Record<AppTab, { label: string; icon: ReactNode }> = {
  home: { label: 'Home', icon: icon(<path d="M4 11.2 12 4.5l8 6.7V20h-5.2v-5.4H9.2V20H4Z" />) },
  events: { label: 'Events', icon: icon(<path d="M4.5 6.5h15v13h-15ZM4.5 10.5h15M8.5 4v4M15.5 4v4M8.5 14.8h3" />) },
  community: {
    label: 'Community',
    icon: icon(<path d="M12 3.8 19 6.4v5.2c0 4.2-2.9 7.2-7 8.8-4.1-1.6-7-4.6-7-8.8V6.4ZM9 11.9l2.2 2.2 4-4.3" />),
  },
  rankings: {
    label: 'Ranks',
    icon: icon(
      <path d="M8 4.5h8v5.2a4 4 0 0 1-8 0ZM8 6H4.7c0 3 1.2 4.6 3.5 4.9M16 6h3.3c0 3-1.2 4.6-3.5 4.9M12 13.7V17M8.5 19.8h7" />,
    ),
  },
  profile: {
    label: 'Profile',
    icon: icon(
      <>
        <circle cx="12" cy="8.6" r="3.9" />
        <path d="M4.8 20c.7-3.9 3.4-5.7 7.2-5.7s6.500 1.800 7.200 5.700" />
      </>,
    ),
  },
};

/**
 * A press on the tab that is already open calls onChange too, so the parent decides what that
 * means.
 */
export function AppTabBar({ value, onChange }: { value: AppTab; onChange: (tab: AppTab) => void }) {
  return (
    <nav className="kvt-tabbar" aria-label="Main">
      {APP_TAB_IDS.map((id) => (
        <button
          key={id}
          type="button"
          className={classNames('kvt-tabbar__tab', id === value && 'kvt-tabbar__tab--here')}
          aria-current={id === value ? 'page' : undefined}
          onClick={() => onChange(id)}
        >
          {APP_TABS[id].icon}
          {APP_TABS[id].label}
        </button>
      ))}
    </nav>
  );
}
