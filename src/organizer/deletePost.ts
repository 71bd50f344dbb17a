import { deleteBoardPost } from '../backend/events/orgBoardPosts';

/** Asks, then deletes the post with its sign-ups. True when it is gone. */
export async function deletePost(postId: string, question: string): Promise<boolean> {
  if (!window.confirm(question)) return false;
  try {
    await deleteBoardPost(postId);
    return true;
  } catch {
    window.alert('Could not delete the event — please try again.');
    return false;
  }
}
