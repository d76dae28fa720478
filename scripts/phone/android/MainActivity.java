package com.volmera.app;

import android.content.Intent;
import android.net.Uri;
import android.os.Bundle;
import android.webkit.RenderProcessGoneDetail;
import android.webkit.WebView;
import androidx.lifecycle.Lifecycle;
import com.getcapacitor.BridgeActivity;
import com.getcapacitor.WebViewListener;

public class MainActivity extends BridgeActivity {
    /** Marks a start after a page has ended under the user's eyes. */
    static final String PAGE_LOST = "pageLost";

    private boolean isEnding = false;

    @Override
    protected void onCreate(Bundle savedInstanceState) {
        initialPlugins.add(PhoneModule.class);
        initialPlugins.add(PagesWithoutCamera.class);
        bridgeBuilder.addWebViewListener(new WebViewListener() {
            @Override
            public boolean onRenderProcessGone(WebView view, RenderProcessGoneDetail detail) {
                startAgain();
                return true;
            }
        });
        super.onCreate(savedInstanceState);
    }

    /**
     * Android ends the pages when the phone has no memory left, mostly for a large model. Each web view reports it. An app
     * in the background just ends, and the user finds it as after any other pause.
     */
    void startAgain() {
        if (isEnding) return;
        isEnding = true;
        boolean isSeen = getLifecycle().getCurrentState().isAtLeast(Lifecycle.State.RESUMED);
        if (!isSeen) {
            finish();
            return;
        }
        // The old intent may hold a file, which would be imported again.
        setIntent(new Intent(Intent.ACTION_MAIN).putExtra(PAGE_LOST, true));
        // The views are still busy with their reports.
        getWindow().getDecorView().post(this::recreate);
    }

    /** A file that is shared with the app arrives like one that is opened with it. */
    @Override
    protected void onNewIntent(Intent intent) {
        if (Intent.ACTION_SEND.equals(intent.getAction())
                && intent.getParcelableExtra(Intent.EXTRA_STREAM) instanceof Uri file) {
            intent = new Intent(Intent.ACTION_VIEW, file);
        }
        super.onNewIntent(intent);
    }
}
