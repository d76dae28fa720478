import { useLive } from '../../../common/LiveState.ts';
import { picture } from '../../../common/picture.ts';
import { getFormatTime } from '../../../common/time.ts';
import { BusyButton } from '../../../common/widgets/BusyButton.tsx';
import { LongName } from '../../../common/widgets/LongName.tsx';
import { isOwnHost } from '../../../settings.ts';
import { documentController } from '../documents/documentController.ts';
import { openPlace } from '../documents/openPlace.ts';
import styles from './CommentItem.module.css';
import { currentDraft } from './commentDraft.ts';
import { type Comment, isUnsent, type Reply } from './comments.ts';
import { currentComments } from './projectComments.ts';

type Props = {
  comment: Comment;
  /** The signed-in user, who can delete only his own comments. */
  userId: string;
  onDelete: (deletion: () => Promise<void>) => void;
  /** Shows the piece of the model that a comment is about. */
  onLocate: (topoId: string) => void;
};

export function CommentItem({ comment, userId, onDelete, onLocate }: Props) {
  const { userName, img, lastEditTime, replies, resolved, documentId } = comment;
  const place = documentController.getDocumentNameById(documentId);
  const draft = currentDraft();
  const { replyTo, edited } = useLive(draft);
  const isAnswered = replyTo?.id === comment.id;
  const isOwn = (told: Comment | Reply) => String(told.userId) === userId;
  const reply = () => draft.reply(comment);
  const change = (told: Comment | Reply) => ({
    isOpen: edited?.id === told.id,
    open: () => draft.edit(told),
  });
  return (
    <article className={styles.comment} data-resolved={resolved} inert={isUnsent(comment)}>
      <img className={styles.avatar} src={picture('logo.svg')} alt="" />
      <div className={styles.content}>
        <strong>{userName}</strong>
        <button type="button" className={styles.text} onClick={reply}>
          {place && (
            <span>
              <bdi>
                <LongName>{place}</LongName>
              </bdi>
              ://{' '}
            </span>
          )}
          {comment.text}
        </button>
        {isShown(img) && <img className={styles.picture} src={img} alt="" />}
        <div className={styles.row}>
          <time>{getFormatTime(lastEditTime)}</time>
          <div>
            {comment.elementTopoId && documentId === openPlace().documentId && (
              <button type="button" onClick={() => onLocate(comment.elementTopoId)}>
                定位
              </button>
            )}
            <FieldButton name="回复" isOpen={isAnswered} open={reply} />
            <BusyButton onPress={() => currentComments().resolve(comment, !resolved)}>
              {resolved ? '重新打开' : '解决'}
            </BusyButton>
            {isOwn(comment) && (
              <>
                <FieldButton name="编辑" {...change(comment)} />
                <button
                  type="button"
                  aria-label="删除注释"
                  onClick={() => onDelete(() => currentComments().delete(comment))}
                >
                  <img src={picture('delete.png')} width={15} height={15} alt="" />
                </button>
              </>
            )}
          </div>
        </div>
        {replies.length > 0 && (
          <ul className={styles.replies}>
            {replies.map(answer => {
              const words = (
                <>
                  <bdi>{answer.userName}</bdi>：{answer.text}
                </>
              );
              return (
                <li key={answer.id} inert={isUnsent(answer)}>
                  {isOwn(answer) ? (
                    <>
                      <button type="button" onClick={() => onDelete(() => currentComments().delete(answer))}>
                        {words}
                      </button>
                      <FieldButton name="编辑" {...change(answer)} />
                    </>
                  ) : (
                    words
                  )}
                </li>
              );
            })}
          </ul>
        )}
      </div>
    </article>
  );
}

/** Any other address would tell its owner who reads the comment, and when. */
const isShown = (img = '') => img.startsWith('data:image/') || (img !== '' && isOwnHost(img));

type FieldButtonProps = { name: string; isOpen: boolean; open: () => void };

/** Opens the field below for an answer or a change, and closes it again. */
function FieldButton({ name, isOpen, open }: FieldButtonProps) {
  return (
    <button
      type="button"
      aria-pressed={isOpen}
      // Without the focus the field would close by itself, and the tap would open it again.
      onMouseDown={event => event.preventDefault()}
      onClick={({ currentTarget }) => {
        if (!isOpen) return open();
        currentDraft().reply();
        // Puts the keyboard away.
        currentTarget.focus();
      }}
    >
      {name}
    </button>
  );
}
