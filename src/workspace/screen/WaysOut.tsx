/** For a user whose document can't be shown, or not yet. */
export function WaysOut({ reload, goBack }: { reload: () => void; goBack: () => void }) {
  return (
    <>
      <button type="button" onClick={reload}>
        刷新页面
      </button>
      <button type="button" onClick={goBack}>
        退出当前页面
      </button>
    </>
  );
}
