import { useLive } from '../../../common/LiveState.ts';
import { commentManager } from '../../session/comments/commentManager.ts';
import { useCanEdit } from '../../session/documents/canEdit.ts';
import { projectAccessController } from '../../session/projectAccessController.ts';
import { QuickButton } from './QuickButton.tsx';

/** Opens the comments, for those who may write both the project and comments. A dot says that there is a new one. */
export function CommentsButton() {
  const { isOpen } = useLive(commentManager);
  const { hasNewMessage } = commentManager;
  useLive(projectAccessController);
  const { accessRights } = projectAccessController;
  const mayComment = accessRights.includes('Comment') || accessRights.includes('Owner');
  const toggle = () => (isOpen ? commentManager.close() : commentManager.open());
  return (
    useCanEdit() &&
    mayComment && (
      <QuickButton name="注释" icon="comment.png" pressed={isOpen} marked={hasNewMessage} onPress={toggle} />
    )
  );
}
