import type { ReactNode } from 'react';
import { tabId } from '../../../kit/controls/Tabs';
import type { WorkspaceTab } from './workspaceTabs';

type TabPanelProps = { tab: WorkspaceTab; isShown?: boolean; children: ReactNode };

/** What a tab of the workspace leads to. A screen reader calls it by the tab's name. */
export function TabPanel({ tab, isShown = true, children }: TabPanelProps) {
  return (
    <main hidden={!isShown}>
      <div role="tabpanel" aria-labelledby={tabId(tab)}>
        {children}
      </div>
    </main>
  );
}
