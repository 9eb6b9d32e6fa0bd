package com.example.intranet;

import android.graphics.Color;
import android.view.View;
import android.view.ViewGroup;
import android.view.Window;
import androidx.core.view.WindowCompat;
import androidx.core.view.WindowInsetsCompat;
import androidx.core.view.WindowInsetsControllerCompat;
import com.getcapacitor.Bridge;
import com.getcapacitor.BridgeWebChromeClient;

/** Supports full-screen videos. Capacitor's own client shows the button for it, but the button has no effect. */
class FullScreenClient extends BridgeWebChromeClient {

    private final Window window;
    private View videoView;

    FullScreenClient(Bridge bridge) {
        super(bridge);
        window = bridge.getActivity().getWindow();
    }

    @Override
    public void onShowCustomView(View view, CustomViewCallback callback) {
        videoView = view;
        videoView.setBackgroundColor(Color.BLACK);
        getRootView().addView(videoView, new ViewGroup.LayoutParams(ViewGroup.LayoutParams.MATCH_PARENT, ViewGroup.LayoutParams.MATCH_PARENT));
        getSystemBars().hide(WindowInsetsCompat.Type.systemBars());
    }

    @Override
    public void onHideCustomView() {
        getRootView().removeView(videoView);
        videoView = null;
        getSystemBars().show(WindowInsetsCompat.Type.systemBars());
    }

    private ViewGroup getRootView() {
        return (ViewGroup) window.getDecorView();
    }

    private WindowInsetsControllerCompat getSystemBars() {
        return WindowCompat.getInsetsController(window, window.getDecorView());
    }
}
