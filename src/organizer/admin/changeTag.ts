import {
  adminSearchPlayerAccounts,
  adminSetPlayerTags,
  type AdminPlayerAccount,
} from '../../backend/communities/administration';

type Player = Pick<AdminPlayerAccount, 'userId' | 'handle'>;

let last: Promise<unknown> = Promise.resolve();

/** Gives a player a tag or takes it away, after every earlier change. Answers with all the tags that the player has then. */
export function changeTag(player: Player, slug: string, isWanted: boolean): Promise<string[]> {
  const change = last.then(() => changeNow(player, slug, isWanted));
  last = change.catch(() => {});
  return change;
}

/**
 * The server only takes whole lists: each is made from the one it has now, so that another administrator's change
 * stands.
 */
async function changeNow({ userId, handle }: Player, slug: string, isWanted: boolean): Promise<string[]> {
  const account = (await adminSearchPlayerAccounts(handle)).find((found) => found.userId === userId);
  if (!account) throw new Error('This player profile no longer exists.');
  if (account.tags.includes(slug) === isWanted) return account.tags;
  const tags = isWanted ? [...account.tags, slug] : account.tags.filter((tag) => tag !== slug);
  await adminSetPlayerTags(userId, tags);
  return tags;
}
